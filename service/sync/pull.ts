import type { Sql } from '../storage/sql.ts';
import type { Call } from '../web/call.ts';
import type { Fields } from '../web/fields.ts';
import { invalid, Refusal } from '../web/refusal.ts';
import { groupMarks } from './answers.ts';
import { longestEras, parseEras } from './eras.ts';
import { codes, kinds } from './kinds.ts';
import { type ListPlace, listRows, Room } from './long_list.ts';
import { hasReturned } from './lost_rows.ts';
import type { UserClocks } from './user_clocks.ts';

interface Page {
  readonly clock: number;
  readonly start: ListPlace;
  /** The era of the list. Null when the app does not know of eras. */
  readonly era: number | null;
}

/** Lists that a device may ask for whole, and how it hears that they are. */
const wholeLists: Readonly<Record<number, readonly [string, string]>> = {
  [codes.category]: ['verify_calendar_catalog', 'calendar_catalog_complete'],
  [codes.course]: ['verify_course_identities', 'course_identities_complete'],
};

/** What has changed of each kind that is asked for. */
export async function pull(sql: Sql, { fields, session }: Call, clocks: UserClocks): Promise<object> {
  const asked = kinds.filter(({ name }) => fields.has(`${name}_last_server_time`));
  const page = readPage(fields);
  if (page && asked.length !== 1) throw new Refusal(invalid);
  const answers: object[] = [];
  const room = new Room();
  const isPage = fields.text('pull_pages') === '1';
  for (const kind of asked) {
    const { code, name } = kind;
    const cursor = fields.integer(`${name}_last_server_time`);
    const era = fields.has(`${name}_era`) ? fields.integer(`${name}_era`) : null;
    // A device that wants a list from its beginning may have seen more.
    const seen = fields.has(`${name}_seen`) ? fields.integer(`${name}_seen`) : cursor;
    if (era !== null && (await clocks.isOlderThan(code, { era, clock: seen }))) {
      answers.push({
        [`${name}_list`]: [],
        [`${name}_last_server_time`]: cursor,
        // The device brings back what is missing here, and asks again.
        [`${name}_is_behind`]: true,
        ...(kind.members && groupMarks(kind)),
      });
      continue;
    }
    if (fields.has(`${name}_eras`)) {
      await clocks.noteReturned(code, parseEras(fields.text(`${name}_eras`, longestEras), cursor));
    }
    const hadMore = era !== null && (await clocks.hasSentMore(code, seen));
    clocks.notePull(code);
    clocks.noteSeen(code, cursor);
    const [wish, mark] = wholeLists[code] ?? [];
    const isWhole = wish !== undefined && fields.text(wish) === '1';
    const start: ListPlace = page ? page.start : [isWhole ? 0 : cursor + 1, 0];
    const clock = page?.clock ?? clocks.of(code);
    if (page?.era && (await clocks.isOlderThan(code, { era: page.era, clock }))) {
      throw new Refusal(invalid);
    }
    const wanted = { userId: session.userId, condition: 'kind = ?', values: [code], start, isPage };
    const hasNews = start[0] <= clocks.of(code);
    const { rows, end } = hasNews ? await listRows(sql, wanted, room) : { rows: [], end: null };
    // Devices push cycle data right after this, with the cursor of before: they count as having seen it.
    if (code === codes.cycle && !(isPage && end)) clocks.noteSeen(code, clock);
    answers.push({
      [`${name}_list`]: rows,
      [`${name}_last_server_time`]: clock,
      ...(isPage && {
        [`${name}_list_page`]: end ? [clock, ...end, ...(era === null ? [] : [clocks.era])].join('.') : '',
      }),
      ...(era !== null &&
        hasNews &&
        (await hasReturned(sql, session.userId, kind, cursor)) && { [`${name}_has_returned`]: true }),
      ...(era !== null &&
        (era !== clocks.era || clock > cursor) && { [`${name}_era`]: await clocks.describeEras(code) }),
      ...(fields.text(`recover_deleted_${code}`) === '1' && { [`recover_deleted_${code}`]: true }),
      ...(hadMore && { [`${name}_had_more`]: true }),
      ...(isWhole && mark && { [mark]: true }),
      ...(kind.members && { ...groupMarks(kind), [`${name}_max_create_depth`]: 1 }),
      ...((code === codes.todoList || code === codes.todoTag) && { todo_catalog_tombstones_version: 1 }),
    });
  }
  return Object.assign({}, ...answers);
}

/** Reads where the page before ended, and what it gave as the cursor. */
function readPage(fields: Fields): Page | null {
  if (!fields.has('pull_page')) return null;
  const [clock, time, id, era, ...others] = fields.text('pull_page').split('.').map(Number);
  const isRight = [clock, time, id, era ?? 0].every(Number.isSafeInteger) && others.length === 0;
  if (!isRight || clock === undefined || time === undefined || id === undefined) throw new Refusal(invalid);
  return { clock, start: [time, id], era: era ?? null };
}
