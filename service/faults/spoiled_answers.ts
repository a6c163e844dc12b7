import type { Kind } from '../sync/kinds.ts';

type Answer = Readonly<Record<string, unknown>>;
interface Row {
  readonly id: number;
  readonly update_time: number;
  readonly is_delete: number;
  readonly data: string;
}

export interface SpoilOptions {
  /** For `small_pages`: how many rows. */
  readonly size?: number;
  /** For `bad_ack` ("short" unless told) and `broken_page` ("failed"). */
  readonly way?: (typeof ways)[number];
}

export const ways = ['short', 'wrong', 'repeated', 'swapped', 'failed', 'same', 'empty'] as const;

/** Spoils an answer about these kinds. Null where there is nothing to spoil. */
type Spoil = (
  answer: Answer,
  kinds: readonly Kind[],
  query: URLSearchParams,
  options: SpoilOptions,
) => Answer | null;

const marks =
  /_(schema_version|membership_mode|supported|max_create_depth|bindings|tombstones_version|complete)$|^recover_deleted_|^ringings$/;

/** In the order in which they are applied. */
export const spoilers = {
  small_pages(answer, kinds, _, { size = 20 }) {
    return changeLists(answer, kinds, (rows, name) => {
      const last = rows[size - 1];
      if (!last || rows.length === size || answer[`${name}_list_page`] === undefined) return null;
      const page = [answer[`${name}_last_server_time`], last.update_time, last.id].join('.');
      return { [`${name}_list`]: rows.slice(0, size), [`${name}_list_page`]: page };
    });
  },

  /** Only spoils the pages after the first. */
  broken_page(answer, kinds, query, { way = 'failed' }) {
    const page = query.get('pull_page');
    if (page === null) return null;
    if (way === 'failed') return { errcode: -10 };
    return changeLists(answer, kinds, (_, name) =>
      way === 'empty' ? { [`${name}_list`]: [] } : { [`${name}_list_page`]: page },
    );
  },

  bad_row(answer, kinds) {
    return changeLists(answer, kinds, (rows, name) => {
      const index = rows.findIndex(({ is_delete }) => !is_delete);
      const row = rows[index];
      if (!row) return null;
      return { [`${name}_list`]: rows.with(index, { ...row, data: row.data.slice(0, row.data.length / 2) }) };
    });
  },

  cursor_back(answer, kinds, query) {
    const names = ['last_server_time', ...kinds.map(({ name }) => `${name}_last_server_time`)];
    const told = names.filter(name => name in answer);
    return change(
      answer,
      told.map(name => ({ [name]: Number(query.get(name)) - 1 })),
    );
  },

  bad_ack(answer, _kinds, _query, { way = 'short' }) {
    const { synced_id_list: ids, client_id_list: names } = answer;
    if (!Array.isArray(ids) || !Array.isArray(names) || ids.length === 0) return null;
    if (way === 'swapped') return { ...answer, client_id_list: names.toReversed() };
    const last: Readonly<Record<string, unknown>> = { wrong: ids.at(-1) + 1, repeated: ids[0] };
    return { ...answer, synced_id_list: [...ids.slice(0, -1), last[way] ?? []].flat() };
  },

  /** Answers like a service that knows no groups, and does not say whether lists are whole. */
  old_service(answer) {
    return Object.fromEntries(Object.entries(answer).filter(([name]) => !marks.test(name)));
  },
} satisfies Record<string, Spoil>;

function changeLists(
  answer: Answer,
  kinds: readonly Kind[],
  changeOf: (rows: readonly Row[], name: string) => Answer | null,
): Answer | null {
  const lists = kinds.flatMap(({ name }): readonly Answer[] => {
    const rows = answer[`${name}_list`];
    const changed = Array.isArray(rows) ? changeOf(rows, name) : null;
    return changed ? [changed] : [];
  });
  return change(answer, lists);
}

function change(answer: Answer, changes: readonly Answer[]): Answer | null {
  return changes.length > 0 ? Object.assign({}, answer, ...changes) : null;
}
