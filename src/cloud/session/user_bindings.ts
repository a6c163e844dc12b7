import { type Changes, changedFields, type FieldsOf } from '../../base/record/record_fields.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { readTruthy } from './loose_values.ts';

type UserBindingsFields = FieldsOf<UserBindings>;

/** Where the service can reach the user. */
export class UserBindings {
  readonly emailBound: boolean;
  readonly weixinBound: boolean;
  readonly weixinMpSubscribed: boolean;

  constructor(values: Changes<UserBindingsFields> = {}) {
    this.emailBound = values.emailBound ?? false;
    this.weixinBound = values.weixinBound ?? false;
    this.weixinMpSubscribed = values.weixinMpSubscribed ?? false;
  }

  copyWith(changes: Changes<UserBindingsFields>): UserBindings {
    return new UserBindings(changedFields<UserBindingsFields>(this, changes));
  }

  static fromJson(json: JsonObject): UserBindings {
    return new UserBindings({
      emailBound: readTruthy(json.email_bound),
      weixinBound: readTruthy(json.weixin_bound),
      weixinMpSubscribed: readTruthy(json.weixin_mp_subscribed),
    });
  }

  toJson(): JsonObject {
    return {
      email_bound: this.emailBound,
      weixin_bound: this.weixinBound,
      weixin_mp_subscribed: this.weixinMpSubscribed,
    };
  }
}
