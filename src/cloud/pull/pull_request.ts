import { TimeLimitError } from '../../base/async/time_limit.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { parseInteger } from '../../base/text/stored_values.ts';
import { type CloudRun, StaleRunError } from '../cloud_access.ts';
import { nonRetryableSyncCodes, syncErrorMessage, timeOutMessage } from '../result_codes.ts';
import { isAuthFailureCode, parseApiResult } from '../session/api_result.ts';
import type { UserManager } from '../session/user_manager.ts';
import { PullError } from './pull_error.ts';

/** A part of a list, with what follows it. */
export interface PulledPage {
  readonly rows: readonly unknown[];
  readonly cursor: number;
  /** Empty: it was the last one. */
  readonly next: string;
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
  if (!run.isCurrent()) throw new StaleRunError();
  if (!reply) throw new PullError(syncErrorMessage(-100), true);
  const { ok, code, message, data } = parseApiResult(reply.status, reply.text);
  if (isAuthFailureCode(code)) {
    users.markSessionExpired(syncErrorMessage(code), token ?? undefined);
    throw new StaleRunError();
  }
  if (data) users.api.uploads.noteAnswer(data);
  if (ok && reply.status === 200 && data && 'errcode' in data) return data;
  throw new PullError(message ?? syncErrorMessage(-10), data === null || !nonRetryableSyncCodes.has(code));
}

const cursorKey = '_last_server_time';
const mostPageText = 64;

/** The list of one kind in an answer. Fails where it is not whole, so that nothing is passed over. */
export function readPage(answer: JsonObject, name: string, sent: number): PulledPage {
  const { [`${name}_list`]: list, [`${name}${cursorKey}`]: time, [`${name}_list_page`]: next = '' } = answer;
  const cursor = parseInteger(time);
  const rows = list === null ? [] : list;
  if (!Array.isArray(rows) || cursor === null || cursor < sent) {
    throw new PullError(`云同步响应缺少或包含无效的 ${name}_list / ${name}${cursorKey}，原游标已保留`, false);
  }
  const isPage = typeof next === 'string' && next.length <= mostPageText && /^(\d+\.\d+\.\d+)?$/.test(next);
  if (!isPage || (next !== '' && rows.length === 0))
    throw new PullError('分页拉取未完成，原游标已保留', false);
  return { rows, cursor, next };
}

export function cursorQuery(name: string, cursor: number): Readonly<Record<string, string>> {
  return { [`${name}${cursorKey}`]: `${cursor}` };
}
