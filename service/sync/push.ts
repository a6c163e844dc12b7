import { followRows } from '../reminders/reminder_list.ts';
import type { Sql } from '../storage/sql.ts';
import type { Call } from '../web/call.ts';
import { answerGroups, answerNotes, answerRecords } from './answers.ts';
import { codes, kindOf } from './kinds.ts';
import { readItems } from './push_item.ts';
import { storeItems } from './store_items.ts';
import type { UserClocks } from './user_clocks.ts';

/**
 * Stores what a device sends. Null when it has to pull first: what it holds may be older than what it would overwrite.
 */
export async function push(
  sql: Sql,
  { fields, query, session }: Call,
  clocks: UserClocks,
): Promise<object | null> {
  const kind = kindOf(query.integer('data_type'));
  const { code } = kind;
  const items = readItems(fields.list('data'));
  const cursor = query.integer('last_server_time');
  // Earlier versions of the app say neither era nor what they have seen.
  const era = query.has('era') ? query.integer('era') : null;
  const seen = query.has('seen') ? query.integer('seen') : cursor;
  if (era !== null && (await clocks.isOlderThan(code, { era, clock: seen }))) return null;
  if (era !== null && (await clocks.hasSentMore(code, seen))) return null;
  if (query.has('sent_at')) clocks.noteSent(code, query.integer('sent_at'));
  clocks.noteSeen(code, cursor);
  if (!kind.members && clocks.isBehind(code)) return null;

  const hadAll = cursor >= clocks.of(code);
  const outcomes = await storeItems(sql, session.userId, kind, items, clocks);
  await followRows(
    sql,
    session,
    outcomes.map(({ row }) => row.id),
  );
  // The device goes on from the cursor, which must not pass over what it has yet to pull.
  const hasAll = kind.members !== null || (hadAll && outcomes.every(({ isAsSent }) => isAsSent));
  const time = clocks.of(code);
  return {
    // Tells how new the device's own rows are, where the cursor does not.
    ...(era !== null &&
      !hasAll && { update_time_list: outcomes.map(({ isWritten }) => (isWritten ? time : 0)) }),
    synced_id_list: outcomes.map(({ row }) => row.id),
    client_id_list: outcomes.map(({ item }) => item.clientId),
    last_server_time: hasAll ? time : cursor,
    ...(era !== null && era !== clocks.era && { era: await clocks.describeEras(code) }),
    ...(kind.members && (await answerGroups(sql, session.userId, kind, cursor, outcomes))),
    ...(code === codes.note && answerNotes(outcomes)),
    ...(code === codes.record && answerRecords(outcomes)),
  };
}
