/*
 * Checks what an agenda answers for a span of days, mostly as the ordered ids of its items or view
 * entries. Each agenda comes from `openAgenda`, whose clock stands at 9:00 on 18 June 2025, while
 * hooks set the device's zone before a test and put the earlier one back after it. `createAgenda`
 * also hands out the store, calendars, settings, expander and change reports, so that a test can
 * change or spy on them and ask the same agenda again. Tests with generated series check that two
 * ways to one answer agree.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { ManualClock } from '../../../host/testing/manual_clock.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { deviceTimeZone, setDeviceTimeZone } from '../../base/time/device_zone.ts';
import { utcRules } from '../../base/time/zone_rules.ts';
import { generateSeries } from '../../calendar_core/recurrence/fixtures/generated_series.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { findZone } from '../../calendar_core/time/zone_database.ts';
import { CalendarEvent, type EventFields } from '../model/calendar_event.ts';
import { TodoItem } from '../model/todo_item.ts';
import { EventItemSource } from './event_item_source.ts';
import { createAgenda } from './fixtures/create_agenda.ts';
import { daysOfSpan, placeOf, rankOf } from './item_days.ts';
import type { AgendaItem } from './item_source.ts';

/**
 * Read while the module loads, before a hook has changed it. Read any later, it could already be
 * the zone of a test.
 */
const initialZone = deviceTimeZone();
beforeEach(() => setDeviceTimeZone(findZone('Asia/Shanghai') ?? utcRules));
afterEach(() => setDeviceTimeZone(initialZone));

/**
 * Throws with the text itself, so that a slip in a table names the bad date instead of passing on
 * a missing value.
 */
function at(text: string): DateTime {
  const value = DateTime.parse(text);
  if (!value) throw new Error(text);
  return value;
}

const daily = new RecurrenceRule({ frequency: 'daily' });
const weekly = new RecurrenceRule({ frequency: 'weekly' });

/** An event at "2025-06-16T09:00 2025-06-16T10:00", or with only a start. Dates without a clock time last all day. */
function event(times: string, fields: Partial<EventFields> = {}): CalendarEvent {
  // Without a second part the end equals the start. The start alone tells whether the event lasts
  // all day, and `fields` is spread last, so it wins over whatever is derived from the text.
  const [start = '', end = start] = times.split(' ');
  return new CalendarEvent({
    id: 'a',
    start: at(start),
    end: at(end),
    allDay: !start.includes('T'),
    ...fields,
  });
}

function openAgenda(items: readonly AgendaItem[]) {
  const clock = new ManualClock(DateTime.wall(2025, 6, 18, 9).instant);
  return { ...createAgenda(items, clock), clock };
}

/**
 * No items give an empty text, which is what tables expect where nothing shows.
 */
function idsOf(items: readonly { readonly id: string }[]): string {
  return items.map(({ id }) => id).join(' ');
}

// Each row has a name, the item, the days asked for and the expected ids. 21:00 on the 17th in New
// York is 9:00 on the 18th in Shanghai, so that event shows on the 18th, while an all-day one is
// not shifted. The weekly event from 2 June, 20:00, to 5 June, 8:00, comes again from the 16th to
// the 19th: it is found on the 19th under the day it began. When the first day is excluded, no
// occurrence has the bare id.
test.each<[string, AgendaItem, string, string]>([
  ['a night out is on both days', event('2025-06-17T22:00 2025-06-18T02:00'), '2025-06-18', 'a'],
  ['what ends at midnight is not', event('2025-06-17T22:00 2025-06-18T00:00'), '2025-06-18', ''],
  ['an all-day item includes its end', event('2025-06-16 2025-06-18'), '2025-06-18', 'a'],
  [
    'times are those of the device',
    event('2025-06-17T21:00', { startTimezone: 'America/New_York' }),
    '2025-06-18',
    'a',
  ],
  [
    'days are the same everywhere',
    event('2025-06-17', { startTimezone: 'America/New_York' }),
    '2025-06-18',
    '',
  ],
  [
    'the first occurrence keeps the id of the series',
    event('2025-06-16T09:00', { recurrence: daily }),
    '2025-06-15 2025-06-18',
    'a a__2025-06-17 a__2025-06-18',
  ],
  [
    'an occurrence that began before',
    event('2025-06-02T20:00 2025-06-05T08:00', { recurrence: weekly }),
    '2025-06-19 2025-06-20',
    'a__2025-06-16',
  ],
  [
    'excluded days, the first one too',
    event('2025-06-16T09:00', { recurrence: daily, exDates: [at('2025-06-16'), at('2025-06-18')] }),
    '2025-06-15 2025-06-19',
    'a__2025-06-17 a__2025-06-19',
  ],
  [
    'a single item may exclude itself',
    event('2025-06-18T09:00', { exDates: [at('2025-06-18')] }),
    '2025-06-18',
    '',
  ],
  [
    'what repeats but is an occurrence already',
    event('2025-06-16T09:00', { id: 'a__2025-06-16', recurrence: daily }),
    '2025-06-16 2025-06-18',
    'a__2025-06-16',
  ],
  ['a todo without a date', new TodoItem({ id: 'a' }), '2025-06-01 2025-06-30', ''],
])('%s', (_, item, range, ids) => {
  // A single day serves as both ends, since ranges include their last day.
  const [first = '', last = first] = range.split(' ');
  expect(idsOf(openAgenda([item]).agenda.buildAgendaItems(at(first), at(last)))).toBe(ids);
});

test('each day alone shows what it shows within its month', () => {
  const series = Array.from({ length: 60 }, (_, seed) => {
    const { item } = generateSeries(seed);
    // Makes the events 0 to 3 days longer in turn, so that some of them reach into days on which
    // they did not begin.
    const days = seed % 4;
    return new CalendarEvent({ ...item, id: `${seed}`, end: item.end?.addDays(days) });
  });
  const { agenda } = openAgenda(series);
  const month = agenda.viewEntriesOfRange(at('2011-03-01'), at('2011-03-31'));
  // Guards against an empty month, with which all comparisons below would hold without testing
  // anything.
  expect(month.length).toBeGreaterThan(200);
  for (let day = at('2011-03-01'); day.month === 3; day = day.addDays(1)) {
    // Filtering keeps the order of the month, so the comparison below covers the order within a
    // day as well as the choice of entries.
    const shown = month.filter(entry => {
      const { first, last } = daysOfSpan(entry);
      return first <= day.epochDay && last >= day.epochDay;
    });
    expect(idsOf(agenda.viewEntriesOfRange(day, day))).toBe(idsOf(shown));
  }
});

// A place is worked out from the stored item before there is an entry. This compares it with the
// place worked out from the finished entry; if the two differed, a grid would put items elsewhere
// than their entries belong.
test.each(['Asia/Shanghai', 'America/New_York'])('in %s items are placed where their entries stand', zone => {
  setDeviceTimeZone(findZone(zone) ?? utcRules);
  // Taken in turn by seed and spread last, so each of these replaces what was generated; the empty
  // one leaves the series as it is.
  const own = [{}, { startTimezone: null }, { endTimezone: 'Australia/Sydney' }, { allDay: true }];
  const series = Array.from(
    { length: 80 },
    (_, seed) => new CalendarEvent({ ...generateSeries(seed).item, id: `${seed}`, ...own[seed % 4] }),
  );
  // Some zones change their clocks meanwhile.
  const placed = openAgenda(series).agenda.placedEntriesOfRange(at('2011-03-01'), at('2011-11-30'));
  expect(placed.length).toBeGreaterThan(1000);
  // Comparing the offenders with an empty list makes a failure print the items concerned, not just
  // a count.
  expect(placed.filter(item => rankOf(item) !== rankOf(placeOf(item.entry)))).toEqual([]);
  expect(placed.filter(item => item.lastInMonth !== placeOf(item.entry).lastInMonth)).toEqual([]);
});

test('a repeating todo is completed day by day', () => {
  // Completion is stored as one date for the whole series: occurrences up to and including the
  // 17th count as done, the 18th is still open.
  const todo = new TodoItem({
    id: 'a',
    start: at('2025-06-16'),
    allDay: true,
    recurrence: daily,
    repeatOffsetDate: at('2025-06-17'),
  });
  const { agenda, settings } = openAgenda([todo]);
  const range = [at('2025-06-16'), at('2025-06-18')] as const;
  expect(agenda.viewEntriesOfRange(...range).map(({ completed }) => completed)).toEqual([true, true, false]);
  expect(agenda.buildAgendaItems(...range)).toMatchObject([
    { isCompleted: true },
    { isCompleted: true },
    { isCompleted: false },
  ]);
  settings.showCompletedTodosInCalendar = false;
  expect(idsOf(agenda.buildAgendaItems(...range))).toBe('a__2025-06-18');
});

test('an anniversary that is not celebrated every year shows its first day and its milestones', () => {
  // Milestones count from the first day as day 0: 10 March 2024 plus 100 days is 18 June 2024.
  const anniversary = { version: 2, annual: false, enabled: true, nodes: [{ days: 100, label: '百日' }] };
  const wedding = event('2024-03-10', {
    title: '结婚',
    recurrence: new RecurrenceRule({ frequency: 'yearly' }),
    specialData: new SpecialDateData({ type: 'anniversary', anniversary }),
  });
  const { agenda } = openAgenda([]);
  agenda.addSource(new EventItemSource({ events: [wedding] }));
  // 10 March 2025 lies within this range, so the yearly rule would add a third entry if it were
  // followed.
  const entries = agenda.viewEntriesOfRange(at('2024-01-01'), at('2025-12-31'));
  expect(entries.map(({ id, title }) => `${id} ${title}`)).toEqual([
    'a 结婚纪念日',
    'a__2024-06-18__milestone_100 结婚 · 百日（满100天）',
  ]);
});

describe('filters', () => {
  const items = [
    event('2025-06-18T08:00', { id: 'meeting', title: '项目会议', location: 'Room 3' }),
    event('2025-06-18T09:00', { id: 'hidden', title: '会议', categoryId: 'hidden' }),
    event('2025-06-18T10:00', { id: 'lost', description: '会议', categoryId: 'deleted' }),
    event('2025-06-18T11:00', { id: 'lunch', title: '午餐' }),
  ];
  // Words of a query are split at spaces, must all be found, may stand in different fields and
  // ignore case: "room" finds "Room 3". Asking for a hidden category by name shows it, but items
  // of a category that no longer exists need `showHidden`. An empty set of categories does not
  // narrow the choice.
  test.each([
    [{}, 'meeting lunch'],
    [{ query: ' 会议  room ' }, 'meeting'],
    [{ query: '会议.' }, ''],
    [{ categoryIds: new Set(['hidden', 'deleted']) }, 'hidden'],
    [{ categoryIds: new Set<string>(), showHidden: true }, 'meeting hidden lost lunch'],
    [{ query: '会议', showHidden: true }, 'meeting hidden lost'],
    [{ withoutCategoryIds: new Set(['hidden']), showHidden: true }, 'meeting lost lunch'],
  ])('%o', (filter, ids) => {
    const { agenda } = openAgenda(items);
    expect(idsOf(agenda.buildAgendaItems(at('2025-06-18'), at('2025-06-18'), filter))).toBe(ids);
  });
});

test('what only views show', () => {
  const { agenda } = openAgenda([event('2025-06-18T08:00', { id: 'meeting' })]);
  // Its category belongs to no calendar, yet it shows: items of a source that is only for views
  // are not put through the filter.
  const own = event('2025-06-18 2025-06-19', { id: 'own', title: '会议', categoryId: 'of no calendar' });
  agenda.addSource({ isOnlyForViews: true, itemsBetween: () => [own] });
  const day = [at('2025-06-18'), at('2025-06-19')] as const;
  // A blank query still counts as a whole view. A real one leaves the source out altogether, so
  // "own" is not found although its title matches.
  const filters = [{ isView: true, query: ' ' }, {}, { showHidden: true }, { isView: true, query: '会议' }];
  const ids = [...filters, { isView: true, categoryIds: new Set(['hidden']) }].map(filter =>
    idsOf(agenda.viewEntriesOfRange(...day, filter)),
  );
  expect(ids).toEqual(['own meeting', 'meeting', 'meeting', '', '']);
  // Marked days override `isView` with false. Only the meeting on the 18th counts; "own" would
  // have marked the 19th too.
  expect(agenda.markedDays(...day, { isView: true }).size).toBe(1);
});

test('both orders', () => {
  const todo = (id: string, start: string) =>
    new TodoItem({ id, start: at(start), allDay: !start.includes('T') });
  // Remote ids are compared as numbers: 12 is newer than 7, though as text it would sort before
  // it.
  const { agenda } = openAgenda([
    event('2025-06-18T09:00', { id: 'old', remoteId: '7' }),
    event('2025-06-18T09:00', { id: 'new', remoteId: '12' }),
    event('2025-06-18T08:00 2025-06-19T09:00', { id: 'days' }),
    todo('todo-at-8', '2025-06-18T08:00'),
    todo('todo', '2025-06-17'),
    event('2025-06-18', { id: 'day' }),
    event('2025-06-18 2025-06-19', { id: 'two-days' }),
  ]);
  const range = [at('2025-06-17'), at('2025-06-19')] as const;
  expect(idsOf(agenda.buildAgendaItems(...range))).toBe('two-days day todo days todo-at-8 new old');
  expect(idsOf(agenda.viewEntriesOfRange(...range))).toBe('todo two-days days day todo-at-8 new old');
});

test('an entry shows the calendar and the age, and keeps what is stored', () => {
  const birthday = event('2001-06-18', {
    title: '妈妈',
    color: 9,
    recurrence: new RecurrenceRule({ frequency: 'yearly' }),
    specialData: new SpecialDateData({ type: 'birthday', originYear: 2001 }),
  });
  // Landing at 23:00 in Tokyo is 22:00 on the device, as Shanghai is an hour behind.
  const flight = event('2025-06-18T20:00 2025-06-18T23:00', {
    id: 'flight',
    startTimezone: 'Asia/Shanghai',
    endTimezone: 'Asia/Tokyo',
  });
  const { agenda } = openAgenda([birthday, flight]);
  expect(agenda.viewEntriesOfRange(at('2025-06-18'), at('2025-06-18'))).toMatchObject([
    { id: 'a__2025-06-18', title: '妈妈24岁生日', color: 1, storedTitle: '妈妈', storedColor: 9 },
    { id: 'flight', start: { hour: 20 }, end: { hour: 22 } },
  ]);
  // The age is in no stored field. The filter tests the series before its occurrences are placed
  // and is given the year of the clock: 2025 less 2001 makes 24.
  const found = agenda.viewEntriesOfRange(at('2025-06-18'), at('2025-06-18'), { query: '妈妈 24岁生日' });
  expect(idsOf(found)).toBe('a__2025-06-18');
});

describe('what is kept', () => {
  const range = [at('2025-06-01'), at('2025-06-30')] as const;
  // One weekly series begins on each of the first 30 days of May, so all of them have occurrences
  // in June.
  const series = Array.from({ length: 30 }, (_, index) =>
    event(`2025-05-${index + 1 < 10 ? '0' : ''}${index + 1}T09:00`, { id: `s${index}`, recurrence: weekly }),
  );

  test('a change works out and draws anew only what has changed', () => {
    const { agenda, store, changes, expander } = openAgenda(series);
    const askSource = vi.fn(() => []);
    agenda.addSource({ itemsBetween: askSource });
    const before = agenda.viewEntriesOfRange(...range);
    const june = { first: at('2025-06-01').epochDay, last: at('2025-06-30').epochDay };
    // These days lie just after the range, so the kept list is returned without asking the sources
    // again.
    changes.report([{ first: june.last + 1, last: june.last + 2 }]);
    expect(agenda.viewEntriesOfRange(...range)).toBe(before);
    expect(askSource).toHaveBeenCalledTimes(1);
    // Now the list is old and gets checked, but it holds the same placed items, so the very same
    // array comes back.
    changes.report([june]);
    expect(agenda.viewEntriesOfRange(...range)).toBe(before);

    const expand = vi.spyOn(expander, 'expandDays');
    const moved = series[0]?.copyWith({ start: at('2025-05-01T10:00'), end: at('2025-05-01T11:00') });
    // The other 29 series stay the same objects, and places are kept by object. Only the moved
    // copy has to be expanded; the new event does not repeat.
    store.items = [...series.slice(1), ...(moved ? [moved] : []), event('2025-06-18T12:00', { id: 'new' })];
    changes.report([june]);
    const after = agenda.viewEntriesOfRange(...range);
    expect(expand).toHaveBeenCalledTimes(1);
    // Compares by identity: an entry that is equal but made anew would count as drawn again.
    const drawn = after.filter(entry => !before.includes(entry));
    expect(idsOf(drawn)).toBe('s0__2025-06-05 s0__2025-06-12 new s0__2025-06-19 s0__2025-06-26');
  });

  test('a change of calendars, festivals or the zone reaches lists and pages', () => {
    const { agenda, calendars, changes, otherChange, clock } = openAgenda([
      event('2025-06-30T23:00', { startTimezone: 'Asia/Shanghai' }),
    ]);
    expect(agenda.viewEntriesOfRange(...range)).toMatchObject([{ color: 1, start: { hour: 23 } }]);
    let drawn = 0;
    changes.ofDays(...range).listen(() => drawn++);
    calendars.set('default_category_none', { isEnabled: true, color: 3 });
    setDeviceTimeZone(findZone('Asia/Kathmandu') ?? utcRules);
    // Makes the agenda forget its ranges and report all days. The listener hears of it once the
    // clock has moved on, and only once for all these changes.
    otherChange.notify();
    clock.advance(50);
    // Kathmandu is 2 hours 15 minutes behind Shanghai, so 23:00 becomes 20:45.
    expect(agenda.viewEntriesOfRange(...range)).toMatchObject([{ color: 3, start: { hour: 20 } }]);
    expect(drawn).toBe(1);
  });
});

test('marked days are those with items of the user, and cost little when all of them are', () => {
  const birthday = new SpecialDateData({ type: 'birthday' });
  const { agenda, store, calendars, expander } = openAgenda([
    event('2025-06-01T09:00', { recurrence: weekly, exDates: [at('2025-06-15')] }),
    event('2025-06-10T22:00 2025-06-11T02:00'),
    event('2025-05-30 2025-06-03'),
    event('2025-06-08', { specialData: birthday }),
    event('2025-06-20', { categoryId: 'hidden' }),
    event('2025-06-21', { id: 'holiday_9_2025', categoryId: 'default_category_holiday' }),
    new TodoItem({ start: at('2025-06-30T09:00') }),
  ]);
  // With its calendar switched on, the holiday on the 21st is not left out for being hidden; it
  // must be missing because it is not the user's own.
  calendars.set('default_category_holiday', { isEnabled: true, color: 1 });
  const june = [at('2025-06-01'), at('2025-06-30')] as const;
  const marked = () =>
    [...agenda.markedDays(...june)].map(([day, mark]) => [DateTime.ofEpochDay(day).day, mark] as const);
  const days = marked().toSorted(([a], [b]) => a - b);
  // The weekly event gives 1, 8, 22 and 29, as the 15th is excluded. The night from the 10th to
  // the 11th marks only the day it begins, and the event from May adds 1 to 3.
  expect(days.map(([day]) => day)).toEqual([1, 2, 3, 8, 10, 22, 29, 30]);
  expect(days.filter(([, mark]) => mark === 'specialDay')).toEqual([[8, 'specialDay']]);

  // No report is needed, since marked days are worked out at each call. This event covers all of
  // June, so no rule has to be expanded although the weekly series is still there.
  store.items = [...store.items, event('2025-01-01 2025-12-31')];
  const expand = vi.spyOn(expander, 'expandDays');
  expect(marked()).toHaveLength(30);
  expect(expand).not.toHaveBeenCalled();
});

test('an odd item and a source that fails cost only themselves', () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const odd = event('2025-06-01T09:00', { id: 'odd', recurrence: daily });
  const { agenda, expander } = openAgenda([odd, event('2025-06-18T09:00')]);
  agenda.addSource({
    itemsBetween() {
      throw new Error('not loaded');
    },
  });
  // Only "odd" repeats, so the other event never gets as far as this failure.
  vi.spyOn(expander, 'expandDays').mockImplementation(() => {
    throw new RangeError('odd rule');
  });
  expect(idsOf(agenda.buildAgendaItems(at('2025-06-18'), at('2025-06-18')))).toBe('a');
  // The source comes first, because all sources are read before any item is placed.
  expect(log.mock.calls.map(([text]) => text)).toEqual([
    '[AgendaItems] a source is left out',
    '[AgendaItems] odd is left out',
  ]);
  log.mockRestore();
});
