import type { Sql } from '../storage/sql.ts';
import type { Kind } from './kinds.ts';
import { type ListPlace, listRows, Room } from './long_list.ts';
import type { Outcome } from './merge_items.ts';
import { groupOfNote } from './stored_data.ts';
import { oneOf } from './stored_row.ts';

const start: ListPlace = [0, 0];

/** What devices have to know before they send groups of a kind. */
export function groupMarks({ name, members }: Kind) {
  return {
    [`${name}_schema_version`]: 2,
    [`${name}_membership_mode`]: members,
    [`${name}_color_supported`]: true,
    [`${name}_default_color_supported`]: true,
    [`${name}_default_name_supported`]: true,
  };
}

/** Answers a push of groups with all that has changed since its cursor: the device merges its groups with that. */
export async function answerGroups(
  sql: Sql,
  userId: number,
  kind: Kind,
  cursor: number,
  outcomes: readonly Outcome[],
) {
  const ids = outcomes.map(({ row }) => row.id);
  const condition = `kind = ? AND (update_time > ? ${ids.length > 0 ? `OR ${oneOf('id', ids)}` : ''})`;
  const wanted = { userId, condition, values: [kind.code, cursor, ...ids], start, isPage: false };
  const { rows } = await listRows(sql, wanted, new Room());
  return { ...groupMarks(kind), [`${kind.name}_changes`]: rows };
}

/** In which group each note is now. */
export function answerNotes(outcomes: readonly Outcome[]) {
  return {
    note_group_schema_version: 2,
    note_group_membership_mode: 'note',
    note_group_bindings: outcomes.map(({ row }) => ({ id: row.id, groupUuid: groupOfNote(row) })),
  };
}

/** Answers a push of records with those that another device has made of the same todo. */
export function answerRecords(outcomes: readonly Outcome[]) {
  const linked = outcomes.filter(({ isLinked }) => isLinked);
  return {
    linked_record_rows: Object.fromEntries(
      linked.map(({ item, row: { id, data, is_delete } }) => [item.clientId, { id, data, is_delete }]),
    ),
  };
}
