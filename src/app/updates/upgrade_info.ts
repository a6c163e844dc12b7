import type { JsonObject } from '../../base/text/json_object.ts';
import { textForm } from '../../base/text/stored_values.ts';

/** What the service says of new versions. */
export class UpgradeInfo {
  constructor(
    readonly version: string,
    /** How urgent the new version is. 0: there is none; 1: it may wait; 2: it is urgent; 3: it is only mentioned. */
    readonly type: number,
    readonly url: string,
    readonly packageUrl: string,
    /** What is new in the version. */
    readonly logs: string,
    /** Whether the version is not for everybody yet. */
    readonly isReview: boolean,
  ) {}

  /** Reads the answer of the service. Fails with a text for the user when nobody can tell what is offered. */
  static fromJson(json: JsonObject): UpgradeInfo {
    const type = json.type ?? 0;
    if (typeof type !== 'number' || !Number.isInteger(type)) throw new TypeError('新版本的信息无法识别');
    return new UpgradeInfo(
      textForm(json.new_version ?? json.NewVersion) ?? '',
      type,
      textForm(json.url) ?? '',
      textForm(json.package_url) ?? '',
      textForm(json.logs) ?? '',
      json.is_review === 1,
    );
  }

  /** The address at which the user gets the version. Null when there is none to which a browser may be sent. */
  get address(): string | null {
    const isSafe = (address: string) => URL.canParse(address) && new URL(address).protocol === 'https:';
    return [this.url, this.packageUrl].find(isSafe) ?? null;
  }
}
