/*
 * Holds notification, birthday and official-account settings as a read-only record and translates
 * them to and from the JSON of the service. Reading goes through fromJson, which fills every
 * field; writing goes through settingsToJson, which also accepts a partial set, so one path serves
 * both a full copy and a small update. UserManager lays an answer over the full toJson of the
 * present settings before reading it, which is how keys missing from the answer keep their values.
 */
import type { Changes, FieldsOf } from '../../base/record/record_fields.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { textForm } from '../../base/text/stored_values.ts';
import { readLooseInt } from './loose_values.ts';

export type UserNotifySettingsFields = FieldsOf<UserNotifySettings>;

/** What the user has settled with the service. */
export class UserNotifySettings {
  readonly emailNotify: boolean;
  readonly smsNotify: boolean;
  readonly weixinNotify: boolean;
  readonly appNotify: boolean;
  /** The solar date of the birthday, such as "1990-01-20"; empty without one. */
  readonly birthday: string;
  readonly birthdayIsLunar: boolean;
  // The calendar and the list for what the user writes to the official account.
  readonly weixinCreateEventCategoryRemoteId: number;
  readonly weixinCreateTodoListRemoteId: number;
  readonly weixinCreateTodoListName: string;
  readonly weixinCreateTodoPriority: number;

  /**
   * Only null and undefined fall back to these defaults; a given false, 0 or empty text stays.
   */
  constructor(values: Changes<UserNotifySettingsFields> = {}) {
    this.emailNotify = values.emailNotify ?? false;
    this.smsNotify = values.smsNotify ?? false;
    this.weixinNotify = values.weixinNotify ?? false;
    this.appNotify = values.appNotify ?? true;
    this.birthday = values.birthday ?? '';
    this.birthdayIsLunar = values.birthdayIsLunar ?? false;
    this.weixinCreateEventCategoryRemoteId = values.weixinCreateEventCategoryRemoteId ?? 0;
    this.weixinCreateTodoListRemoteId = values.weixinCreateTodoListRemoteId ?? 0;
    this.weixinCreateTodoListName = values.weixinCreateTodoListName ?? '';
    this.weixinCreateTodoPriority = values.weixinCreateTodoPriority ?? 0;
  }

  /**
   * Passes every field explicitly, so the constructor's defaults, such as true for appNotify, do
   * not apply here. A partial answer has to be merged into a full set first.
   */
  static fromJson(json: JsonObject): UserNotifySettings {
    const isOn = (key: string) => readLooseInt(json[key]) === 1;
    return new UserNotifySettings({
      emailNotify: isOn('email_notify'),
      smsNotify: isOn('sms_notify'),
      weixinNotify: isOn('weixin_notify'),
      appNotify: isOn('app_notify'),
      birthday: textForm(json.birthday) ?? '',
      birthdayIsLunar: isOn('birthday_is_lunar'),
      weixinCreateEventCategoryRemoteId: readLooseInt(json.weixin_create_event_category_remote_id),
      weixinCreateTodoListRemoteId: readLooseInt(json.weixin_create_todo_list_remote_id),
      weixinCreateTodoListName: textForm(json.weixin_create_todo_list_name) ?? '',
      weixinCreateTodoPriority: readLooseInt(json.weixin_create_todo_priority),
    });
  }

  toJson(): JsonObject {
    return settingsToJson(this);
  }
}

/**
 * The Record type makes the compiler demand an entry for each field. fromJson spells the same
 * names itself, so a renamed key has to change in both places.
 */
const keys: Readonly<Record<keyof UserNotifySettingsFields, string>> = {
  emailNotify: 'email_notify',
  smsNotify: 'sms_notify',
  weixinNotify: 'weixin_notify',
  appNotify: 'app_notify',
  birthday: 'birthday',
  birthdayIsLunar: 'birthday_is_lunar',
  weixinCreateEventCategoryRemoteId: 'weixin_create_event_category_remote_id',
  weixinCreateTodoListRemoteId: 'weixin_create_todo_list_remote_id',
  weixinCreateTodoListName: 'weixin_create_todo_list_name',
  weixinCreateTodoPriority: 'weixin_create_todo_priority',
};

/** The given settings in the form that the service takes. */
export function settingsToJson(values: Changes<UserNotifySettingsFields>): JsonObject {
  const names = Object.keys(keys) as (keyof UserNotifySettingsFields)[];
  return Object.fromEntries(
    names.flatMap(name => {
      const value = values[name];
      // Undefined means unchanged and is left out, while false, 0 and empty text are sent:
      // emailNotify false with birthday undefined gives only email_notify 0.
      if (value === undefined) return [];
      return [[keys[name], typeof value === 'boolean' ? Number(value) : value]];
    }),
  );
}
