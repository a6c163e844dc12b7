import { microsPerHour } from '../../src/base/time/duration.ts';
import { occurrenceEnd } from '../../src/calendar_core/recurrence/occurrence_times.ts';
import type { CalendarEvent } from '../../src/events/model/calendar_event.ts';
import type { SeriesScope } from '../../src/events/series/series_item.ts';
import { Copy, type EditedServer } from './edit_calendar.ts';
import { randomFrom } from './random.ts';

/** What somebody does to a series, or to one of its days: the rest of it they leave as it is. */
interface Deed {
  readonly scope: SeriesScope;
  /** The day, counted from the first one of the series. */
  readonly day: number;
  readonly text: string;
  /** Null deletes the day or days. */
  readonly edit: ((event: CalendarEvent) => CalendarEvent) | null;
}

type Below = (limit: number) => number;

const firstDay = 21;

/**
 * A colleague changes a series, and before the next fetch the user does so too. What the server has in the end is compared
 * with what it has where the user had seen the colleague's change first. Gives the differences.
 */
export async function workBesideColleague(
  start: () => Promise<EditedServer>,
  seed: number,
): Promise<readonly string[]> {
  // Seeds that lie side by side begin alike.
  const random = randomFrom(seed * 1_000_003);
  const below: Below = limit => Math.floor(random() * limit);
  const theirs = deedOf(below, '他');
  const mine = deedOf(below, '我');
  const isLost = below(3) === 0;
  // On purpose, a deletion gives way to what its user has not seen.
  const isUnseen = !mine.edit && theirs.edit && mine.day <= theirs.day;
  // Whoever begins with a day that was changed alone means only that one.
  const isOther = mine.scope !== 'single' && theirs.scope === 'single' && theirs.day === mine.day;
  // Where a day was put off, nobody can tell whether that was to happen twice, or which of two days side by side was
  // meant.
  const isPutOff = theirs.edit === nextDay && (mine.edit === nextDay || theirs.scope !== 'all');
  if (isUnseen || isOther || isPutOff) return [];
  const [met, expected] = [
    await resultOf(start, theirs, mine, { isSeen: false, isLost }),
    await resultOf(start, theirs, mine, { isSeen: true, isLost: false }),
  ];
  if (`${met.lines}` === `${expected.lines}`) return [];
  const added = met.lines.filter(line => !expected.lines.includes(line));
  const missing = expected.lines.filter(line => !met.lines.includes(line));
  // A day that was changed alone goes along with its series only for those who have seen it. Else it is as it was left.
  const isLeftAlone = theirs.scope === 'single' && mine.scope !== 'single';
  const [day = '', ...others] = added;
  if (isLeftAlone && missing.length === 1 && others.length === 0 && met.leftByColleague.includes(day))
    return [];
  const names = `${theirs.text}, then ${mine.text}${isLost ? ' with a lost reply' : ''}`;
  return [
    `${seed}: ${names}`,
    ...added.map(line => `  is there: ${line}`),
    ...missing.map(line => `  is missing: ${line}`),
  ];
}

const nextDay = (event: CalendarEvent) =>
  event.copyWith({ start: event.start?.addDays(1), end: event.end?.addDays(1) });

function deedOf(below: Below, who: string): Deed {
  const scope = (['single', 'future', 'all'] as const)[below(3)] ?? 'all';
  const day = scope === 'all' ? 0 : 1 + below(6);
  const hour = 10 + below(9);
  const at = (event: CalendarEvent) => {
    const start = event.start?.with({ hour });
    return event.copyWith({ start, end: start && occurrenceEnd(event, start) });
  };
  const hours = who === '他' ? 2 : 3;
  const longer = (event: CalendarEvent) => event.copyWith({ end: event.start?.add(hours * microsPerHour) });
  const edits = [
    { name: 'rename', edit: (event: CalendarEvent) => event.copyWith({ title: `${who}的例会` }) },
    { name: 'place', edit: (event: CalendarEvent) => event.copyWith({ location: `${who}那里` }) },
    { name: 'notes', edit: (event: CalendarEvent) => event.copyWith({ description: `${who}写的` }) },
    { name: `move to ${hour}`, edit: at },
    { name: `move to ${hour}`, edit: at },
    { name: 'prolong', edit: longer },
    { name: 'put off', edit: nextDay },
    { name: 'delete', edit: null },
  ];
  const { name = '', edit = null } = edits[below(edits.length)] ?? {};
  return { scope, day, text: `${who} ${name} ${scope} ${day}`, edit };
}

async function resultOf(
  start: () => Promise<EditedServer>,
  theirs: Deed,
  mine: Deed,
  { isSeen, isLost }: { readonly isSeen: boolean; readonly isLost: boolean },
): Promise<{ readonly lines: readonly string[]; readonly leftByColleague: readonly string[] }> {
  await using server = await start();
  await server.makeEvent(1, 'daily');
  const [colleague, user] = [await Copy.start(server), await Copy.start(server)];
  await colleague.editDay(firstDay + theirs.day, theirs.scope, theirs.edit);
  await colleague.send();
  const leftByColleague = colleague.days;
  if (isSeen) await user.fetch();
  // The user means the same meeting, which may be a day later by then.
  const isLater = isSeen && theirs.edit === nextDay;
  // Whoever means all later days also means those that have got a series of their own.
  const isCut = isSeen && theirs.scope === 'future' && mine.scope !== 'single' && mine.day < theirs.day;
  if (isCut) await user.editDay(firstDay + theirs.day, 'all', mine.edit);
  await user.editDay(firstDay + mine.day + (isLater ? 1 : 0), mine.scope, mine.edit);
  user.rest();
  let writes = 0;
  server.mannerOf = request => (isLost && Copy.isWrite(request) && writes++ === 0 ? 'lost' : 'pass');
  await user.send();
  server.mannerOf = () => 'pass';
  for (const copy of [colleague, user]) await copy.fetch();
  const shown = [colleague.days, user.days];
  for (const copy of [colleague, user]) await copy.dispose();
  const { strays = [] } = await server.read();
  const [there = [], here = []] = shown;
  const lines = [
    ...there,
    ...(`${there}` === `${here}` ? [] : here.map(line => `only for the user: ${line}`)),
    ...strays,
  ];
  return { lines, leftByColleague };
}
