import { TimeLimitError } from '../../base/async/time_limit.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { parseInteger } from '../../base/text/stored_values.ts';
import { type CloudRun, StaleRunError } from '../cloud_access.ts';
import { nonRetryableSyncCodes, syncErrorMessage, timeOutMessage } from '../result_codes.ts';
import type { ServiceReply } from '../session/api_client.ts';
import { isAuthFailureCode, parseApiResult } from '../session/api_result.ts';
import type { UserManager } from '../session/user_manager.ts';
import { PullError } from './pull_error.ts';
import { joinEras, presentEra, type Sight } from './seen_eras.ts';

/** A part of a list, with what follows it. */
export interface PulledPage extends Sight {
  readonly rows: readonly unknown[];
  /** Empty: it was the last one. */
  readonly next: string;
  /** This device had seen more: its data folder is an earlier copy, and what waits in it may have been sent long ago. */
  readonly isPutBack: boolean;
}

const usualWait = 30_000;
/** Where a whole list is asked for. */
const longWait = 120_000;

/** Asks for changes. Fails with a `PullError`. */
export async function batchPull(
  users: UserManager,
  run: CloudRun,
  query: Readonly<Record<string, string>>,
): Promise<JsonObject> {
  const url = users.api.buildUserUrl('sync/batch_pull', { pull_pages: '1', ...query });
  const token = users.tokenFor(url);
  const isWhole = Object.entries(query).some(([name, value]) => name.endsWith(cursorKey) && value === '0');
  const headers = await users.api.buildHeaders(token);
  // Without the kinds: nobody has to know from a log what the user records.
  console.info(`BatchPull -> ${url.split('?')[0]}`);
  const wait = isWhole ? longWait : usualWait;
  const reply = await users.api.send({ method: 'GET', url, headers }, wait).catch(error => {
    if (error instanceof TimeLimitError) throw new PullError(timeOutMessage(wait), true);
    return null;
  });
  return readReply(users, run, token, reply);
}

/** Tells the service something of a kind that is no change of the user's. Fails with a `PullError`. */
export async function postAboutKind(
  users: UserManager,
  run: CloudRun,
  path: 'compare' | 'return',
  { dataType, cursor, era }: Sight & { readonly dataType: number },
  content: JsonObject,
): Promise<JsonObject> {
  const query = { data_type: `${dataType}`, last_server_time: `${cursor}`, era: era || '0' };
  const url = users.api.buildUserUrl(`sync/${path}`, query);
  const token = users.tokenFor(url);
  const headers = await users.api.buildHeaders(token);
  const body = JSON.stringify(content);
  const request = { url, headers, body, itemCount: 1, isWanted: run.isCurrent };
  const reply = await users.api.postThrottledRequest(request).catch(() => null);
  return readReply(users, run, token, reply);
}

/** Reads a reply; null where none came. */
function readReply(
  users: UserManager,
  run: CloudRun,
  token: string | null,
  reply: ServiceReply | null,
): JsonObject {
  if (!run.isCurrent()) throw new StaleRunError();
  if (!reply) throw new PullError(syncErrorMessage(-100), true);
  const { ok, code, message, data } = parseApiResult(reply.status, reply.text);
  if (isAuthFailureCode(code)) {
    users.markSessionExpired(syncErrorMessage(code), token);
    throw new StaleRunError();
  }
  if (data) users.api.uploads.noteAnswer(data);
  if (ok && reply.status === 200 && data && 'errcode' in data) return data;
  const mayPass = data === null || !nonRetryableSyncCodes.has(code);
  throw new PullError(message ?? syncErrorMessage(-10), mayPass, code);
}

const cursorKey = '_last_server_time';
const mostPageText = 64;

/** The service was put back to an earlier state than what this device has seen. */
export function isServiceBehind(answer: JsonObject, name: string): boolean {
  return answer[`${name}_is_behind`] === true;
}

/** Other devices have brought back what the service had lost, perhaps also what this one has seen deleted. */
export function hasReturned(answer: JsonObject, name: string): boolean {
  return answer[`${name}_has_returned`] === true;
}

/** The list of one kind in an answer. Fails where it is not whole, so that nothing is passed over. */
export function readPage(answer: JsonObject, name: string, before: Sight, sent = before.cursor): PulledPage {
  if (isServiceBehind(answer, name)) throw new PullError(syncErrorMessage(-10), false);
  const { [`${name}_list`]: list, [`${name}${cursorKey}`]: time, [`${name}_list_page`]: next = '' } = answer;
  const cursor = parseInteger(time);
  const rows = list === null ? [] : list;
  if (!Array.isArray(rows) || cursor === null || cursor < sent) {
    throw new PullError(`云同步响应缺少或包含无效的 ${name}_list / ${name}${cursorKey}，原游标已保留`, false);
  }
  const isPage = typeof next === 'string' && next.length <= mostPageText && /^(\d+(\.\d+){2,3})?$/.test(next);
  if (!isPage || (next !== '' && rows.length === 0))
    throw new PullError('分页拉取未完成，原游标已保留', false);
  const isPutBack = answer[`${name}_had_more`] === true;
  return { rows, cursor, era: joinEras(before, answer[`${name}_era`]), next, isPutBack };
}

export function cursorQuery(name: string, sight: Sight): Readonly<Record<string, string>> {
  return { [`${name}${cursorKey}`]: `${sight.cursor}`, [`${name}_era`]: presentEra(sight) };
}
