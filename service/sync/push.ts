import { followRows } from '../reminders/reminder_list.ts';
import type { Sql } from '../storage/sql.ts';
import type { Call } from '../web/call.ts';
import { Refusal } from '../web/refusal.ts';
import { answerGroups, answerNotes, answerRecords } from './answers.ts';
import { codes, kinds } from './kinds.ts';
import { readItems } from './push_item.ts';
import { storeItems } from './store_items.ts';
import type { UserClocks } from './user_clocks.ts';

const unknownKind = -19;

/** Null: the device has to pull first. What it holds may be older than what it would overwrite. */
export async function push(
  sql: Sql,
  { fields, query, session }: Call,
  clocks: UserClocks,
): Promise<object | null> {
  const code = query.integer('data_type');
  const kind = kinds.find(known => known.code === code);
  if (!kind) throw new Refusal(unknownKind);
  const items = readItems(fields.list('data'));
  const cursor = query.integer('last_server_time');
  // Earlier versions of the app do not say it.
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
  // The device goes on from there, so it must not pass over what it has yet to pull.
  const hasAll = kind.members !== null || (hadAll && outcomes.every(({ isAsSent }) => isAsSent));
  return {
    synced_id_list: outcomes.map(({ row }) => row.id),
    client_id_list: outcomes.map(({ item }) => item.clientId),
    last_server_time: hasAll ? clocks.of(code) : cursor,
    ...(kind.members && (await answerGroups(sql, session.userId, kind, cursor, outcomes))),
    ...(code === codes.note && answerNotes(outcomes)),
    ...(code === codes.record && answerRecords(outcomes)),
  };
}
