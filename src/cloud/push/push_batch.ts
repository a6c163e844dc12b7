import { CanceledException } from '../../base/async/canceled_exception.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { parseInteger } from '../../base/text/stored_values.ts';
import type { CloudRun } from '../cloud_access.ts';
import { joinEras, presentEra, type Sight } from '../pull/seen_eras.ts';
import { failureOf } from '../queue/failure_of.ts';
import { syncErrorMessage } from '../result_codes.ts';
import { isAuthFailureCode, parseApiResult } from '../session/api_result.ts';
import type { UserManager } from '../session/user_manager.ts';
import type { SendFailure } from '../synced_kind.ts';
import type { WireItem } from './push_item.ts';

export type PushResult =
  | {
      readonly ok: true;
      /** The ids that the service has given, in the order of the items. */
      readonly ackIds: readonly string[];
      /** Up to where this device has all rows now. Null: the service does not say. */
      readonly lastServerTime: number | null;
      readonly era: string;
      readonly reply: JsonObject;
    }
  | ({ readonly ok: false } & SendFailure);

interface Batch extends Sight {
  readonly dataType: number;
  readonly items: readonly WireItem[];
  /** The newest row that this device knows of there, where that is beyond the cursor. */
  readonly seen?: number;
}

const pullFirst = -21;
/** The code of a failure that does not tell what the service has done. */
const serviceFailed = -10;

/** Sends items with one request: the service stores all of them or none. */
export async function pushBatch(
  users: UserManager,
  run: CloudRun,
  { dataType, items, cursor, era, seen = cursor }: Batch,
): Promise<PushResult> {
  const isDeletion = items.every(item => item.is_delete === 1);
  const query = new URLSearchParams({
    data_type: `${dataType}`,
    last_server_time: `${cursor}`,
    era: presentEra({ era }),
    seen: `${seen}`,
    is_delete: isDeletion ? '1' : '0',
    sent_at: `${users.api.pushTime()}`,
    unsent: `${users.api.uploads.own}`,
  });
  const url = `${users.api.baseUrl}/sync/push?${query}`;
  const token = users.tokenFor(url);
  let hasLeft = false;
  const isWanted = () => {
    const isCurrent = run.isCurrent();
    hasLeft ||= isCurrent;
    return isCurrent;
  };
  try {
    const headers = await users.api.buildHeaders(token);
    const body = JSON.stringify({ data: items });
    console.info(`Push -> ${url}`);
    const answer = await users.api.postThrottledRequest({
      url,
      headers,
      body,
      itemCount: items.length,
      isWanted,
    });
    const { ok, code, data } = parseApiResult(answer.status, answer.text);
    if (isAuthFailureCode(code)) {
      users.markSessionExpired(syncErrorMessage(code), token);
      return { ok: false, isSent: false, isPostponed: true, neverLeft: true };
    }
    if (answer.status !== 200) return { ok: false, isSent: false, code: answer.status };
    if (!data || !('errcode' in data)) return { ok: false, isSent: false, code: serviceFailed };
    if (!ok) {
      const isPostponed = code === pullFirst;
      users.api.pushTime(parseInteger(data.latest) ?? 0);
      return { ok: false, isSent: false, code, isPostponed, neverLeft: code !== serviceFailed };
    }
    const text = isDeletion ? null : faultOf(items, data);
    if (text !== null) return { ok: false, isSent: false, code: serviceFailed, text };
    const ackIds = listOf(data.synced_id_list).map(String);
    const reached = {
      lastServerTime: parseInteger(data.last_server_time),
      era: joinEras({ cursor, era }, data.era),
    };
    return { ok: true, ackIds, ...reached, reply: data };
  } catch (error) {
    if (error instanceof CanceledException) {
      return { ok: false, isSent: false, isPostponed: true, neverLeft: !hasLeft };
    }
    return { ok: false, ...failureOf(error) };
  }
}

/** What is wrong with the ids that were answered: another record must not take one of them. */
function faultOf(items: readonly WireItem[], answer: JsonObject): string | null {
  const ids = listOf(answer.synced_id_list).map(id => parseInteger(id) ?? 0);
  if (ids.length !== items.length) return '服务端确认数量异常，请重试';
  if (ids.some(id => id < 1)) return '服务端确认 ID 异常，请重试';
  if (items.some(({ id }, place) => id > 0 && id !== ids[place])) {
    return '服务端确认的记录与上传记录不一致，请重试';
  }
  const names = answer.client_id_list === undefined ? null : listOf(answer.client_id_list).map(String);
  const areNamed = !names || items.every(({ client_id: name }, place) => name === names[place]);
  const isEachOnce = new Set(ids).size === ids.length && (names ?? items).length === items.length;
  return areNamed && isEachOnce ? null : '服务端确认标识异常，请重试';
}

function listOf(value: unknown): readonly unknown[] {
  return Array.isArray(value) ? value : [];
}
