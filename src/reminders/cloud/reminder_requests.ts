import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { syncErrorMessage } from '../../cloud/result_codes.ts';
import { isAuthFailureCode, parseApiResult } from '../../cloud/session/api_result.ts';
import type { UserManager } from '../../cloud/session/user_manager.ts';
import type { AcceptedItems } from './accepted_reminders.ts';

export interface ReminderRequest {
  readonly path: string;
  readonly body: JsonObject;
  /** What the service has once it has acted. */
  readonly outcome: AcceptedItems;
  /** Given where the request tells of series: the same for a service that knows none. */
  readonly dayByDay?: (() => readonly ReminderRequest[]) | undefined;
}

interface Sender {
  readonly users: UserManager;
  /** The token of the account whose reminders these are. */
  readonly token: string | null;
  isWanted(): boolean;
}

/** The outcome when the service has done something else than it was asked for. */
const notAcknowledged = -100;

/** The outcome with an earlier version of the service: of each series, it has the first day alone. */
export const knowsNoDays = -101;

/**
 * Sends a request. Gives 0 when the service has acted, else why not. Fails without an answer, and when nobody wants it
 * any more.
 */
export async function sendReminders(
  { path, body, outcome, dayByDay }: ReminderRequest,
  { users, token, isWanted }: Sender,
): Promise<number> {
  const { api } = users;
  const reply = await api.postThrottledRequest({
    url: api.buildUserUrl(path),
    headers: await api.buildHeaders(token),
    body: JSON.stringify(body),
    itemCount: outcome.size,
    isReport: true,
    isWanted,
  });
  const { ok, code, data } = parseApiResult(reply.status, reply.text);
  if (isAuthFailureCode(code)) users.markSessionExpired(syncErrorMessage(code), token);
  if (!ok) return code;
  if (!data || !isReportFullyAcknowledged(data, body.reminders)) return notAcknowledged;
  return dayByDay && data.ringings === undefined ? knowsNoDays : 0;
}

/** Whether the service has stored each row that was sent, and no other. */
function isReportFullyAcknowledged({ errcode, data }: JsonObject, sent: unknown): boolean {
  if (errcode === undefined) return false;
  if (!Array.isArray(sent)) return true;
  if (!Array.isArray(data) || data.length !== sent.length) return false;
  const nameOf = (row: JsonObject) => `${row.client_id}@${row.trigger_time}`;
  const isStored = (row: unknown) => isJsonObject(row) && row.status === 'ok' && row.route_status !== 'error';
  const stored = new Set(data.filter(isStored).map(nameOf));
  return sent.every(row => stored.has(nameOf(row)));
}
