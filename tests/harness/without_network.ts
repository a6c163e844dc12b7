import { occurrenceEnd } from '../../src/calendar_core/recurrence/occurrence_times.ts';
import type { CalendarEvent } from '../../src/events/model/calendar_event.ts';
import { Copy, type EditedServer } from './edit_calendar.ts';
import { randomFrom } from './random.ts';

type Start = () => Promise<EditedServer>;

/**
 * Somebody changes a weekly meeting several times on a train, often back to what it was, and then all of it is sent. Gives in
 * what the server differs then from what the app has shown.
 */
export function workWithoutNetwork(start: Start, seed: number): Promise<readonly string[]> {
  return changeMeeting(start, seed, async ({ user, below, deeds }) => {
    const count = 2 + below(3);
    for (let number = 0; number < count; number++)
      deeds.push(...(await changeSomething(user, below, number)));
    const expected = user.days;
    await user.send();
    await user.fetch();
    return differencesOf(`${seed}: ${deeds.join(', ')}`, user.days, expected);
  });
}

/** Does the same while replies get lost, and the app is killed amid sending and started anew. */
export function workWhileKilled(start: Start, seed: number): Promise<readonly string[]> {
  return changeMeeting(start, seed, async ({ server, user, below, deeds }) => {
    const differences: string[] = [];
    for (let round = 0; round < 4 && differences.length === 0; round++) {
      const count = 1 + below(3);
      for (let number = 0; number < count; number++) {
        // Two changes at one moment would be one.
        user.rest();
        deeds.push(...(await changeSomething(user, below, number)));
      }
      const expected = user.days;
      const isLast = round === 3;
      server.mannerOf = () => (!isLast && below(5) === 0 ? 'lost' : 'pass');
      if (isLast) {
        await user.send();
        // A round that has lost a reply may still go on.
        await user.fetch().catch(() => user.fetch());
      } else {
        const [steps, isFetching] = [below(60), below(3) === 0];
        deeds.push(`killed after ${steps}${isFetching ? ' and fetched' : ''}`);
        await user.sendUntilKilled(steps, isFetching);
      }
      differences.push(...differencesOf(`${seed}: ${deeds.join(', ')}`, user.days, expected));
    }
    return differences;
  });
}

interface Work {
  readonly server: EditedServer;
  readonly user: Copy;
  readonly below: (limit: number) => number;
  /** What was done, for whoever looks for a fault. */
  readonly deeds: string[];
}

async function changeMeeting(
  start: Start,
  seed: number,
  work: (meeting: Work) => Promise<readonly string[]>,
): Promise<readonly string[]> {
  const random = randomFrom(seed * 1_000_003);
  await using server = await start();
  await server.makeEvent(1, 'weekly');
  const user = await Copy.start(server);
  const differences = await work({
    server,
    user,
    below: limit => Math.floor(random() * limit),
    deeds: [],
  });
  await user.dispose();
  return differences;
}

async function changeSomething(
  user: Copy,
  below: (limit: number) => number,
  number: number,
): Promise<readonly string[]> {
  const days = user.days.map(dayInJune).filter(day => day < 55);
  const day = days[below(days.length)];
  if (day === undefined) return [];
  const scope = (['single', 'single', 'future', 'all'] as const)[below(4)] ?? 'all';
  const { name, edit } = editOf(below, number);
  if (!edit && scope === 'all') return [];
  await user.editDay(day, scope, edit);
  return [`${name} ${scope} ${day}`];
}

function differencesOf(
  name: string,
  there: readonly string[],
  expected: readonly string[],
): readonly string[] {
  if (`${there}` === `${expected}`) return [];
  return [
    name,
    ...there.filter(line => !expected.includes(line)).map(line => `  is there: ${line}`),
    ...expected.filter(line => !there.includes(line)).map(line => `  is missing: ${line}`),
  ];
}

/** The day of a line, counted from the first of June: July follows. */
function dayInJune(line: string): number {
  const [month = 0, day = 0] = line.split('T')[0]?.split('-').map(Number) ?? [];
  return day + (month - 6) * 30;
}

function editOf(below: (limit: number) => number, number: number) {
  const hour = [9, 11, 15][below(3)] ?? 9;
  const title = ['1', '周会'][below(2)] ?? '';
  const at = (event: CalendarEvent) => {
    const start = event.start?.with({ hour });
    return event.copyWith({ start, end: start && occurrenceEnd(event, start) });
  };
  const nextDay = (event: CalendarEvent) =>
    event.copyWith({ start: event.start?.addDays(1), end: event.end?.addDays(1) });
  const edits = [
    { name: `move to ${hour}`, edit: at },
    { name: `move to ${hour}`, edit: at },
    { name: `call ${title}`, edit: (event: CalendarEvent) => event.copyWith({ title }) },
    { name: 'place', edit: (event: CalendarEvent) => event.copyWith({ location: `${number}` }) },
    { name: 'delete', edit: null },
    { name: 'put off', edit: nextDay },
  ];
  return edits[below(edits.length)] ?? { name: 'delete', edit: null };
}
