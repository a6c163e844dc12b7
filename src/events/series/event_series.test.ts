/*
 * Runs series edits and deletions against a small in-memory store and checks which records are
 * left and how they are linked. A call to change or remove reads the series from the store, lets
 * the series code work out the writes, and applies them at once, so later steps in a test build on
 * earlier ones and their order matters. Changed days are separate events, found again through
 * detachedExceptionsOf by their link to the series, while cancelled days exist only in its
 * exDates. Several tests begin with the same weekly meetings, and some pick events by position,
 * which relies on the store keeping insertion order.
 */
import { expect, test } from 'vitest';
import { microsPerMinute } from '../../base/time/duration.ts';
import { wallTimeInZone } from '../../calendar_core/time/zone_conversion.ts';
import { CalendarAccount } from '../calendars/calendar_account.ts';
import { CalendarCategory } from '../calendars/calendar_category.ts';
import { CalendarEvent, type EventFields } from '../model/calendar_event.ts';
import { buildAnniversaryEntries } from '../special_days/anniversaries.ts';
import { anniversaryMilestoneItems } from '../special_days/anniversary_milestone_items.ts';
import { AnniversaryMilestones, milestoneDays } from '../special_days/anniversary_milestones.ts';
import { specialEvent } from '../special_days/fixtures/special_event.ts';
import { detachedExceptionsOf, type EventSeriesContext } from './detached_exceptions.ts';
import { changeEventOccurrence, removeEventOccurrence } from './event_series.ts';
import { at, ruleOf, seriesContext } from './fixtures/series.ts';
import { moveItem } from './move_item.ts';
import type { SeriesScope, SeriesWrites } from './series_item.ts';

const accounts = [
  new CalendarAccount({ id: 'own', type: 'local', displayName: 'Own' }),
  new CalendarAccount({ id: 'google', type: 'google', displayName: 'Google' }),
  new CalendarAccount({ id: 'caldav', type: 'caldav', displayName: 'CalDAV' }),
];
/**
 * Work and home share one local account, so a move between them stays within it. The other two
 * belong to accounts elsewhere, where changed days are linked in another way.
 */
const calendars = [
  new CalendarCategory({ id: 'work', name: 'Work', accountId: 'own' }),
  new CalendarCategory({ id: 'home', name: 'Home', accountId: 'own' }),
  new CalendarCategory({ id: 'google', name: 'Club', accountId: 'google' }),
  new CalendarCategory({ id: 'caldav', name: 'Office', accountId: 'caldav' }),
];

/** The events of these calendars, in memory. */
class Events implements EventSeriesContext {
  readonly expander = seriesContext.expander;
  readonly statutoryDays = seriesContext.statutoryDays;
  readonly calendars = {
    // Array find gives undefined for an unknown id; this lookup and the next turn that into null.
    findCalendarCategory: (id: string) => calendars.find(calendar => calendar.id === id) ?? null,
    findAccount: (id: string) => accounts.find(account => account.id === id) ?? null,
  };
  /**
   * A Map keeps the place of a key when its value is replaced. An updated event therefore stays
   * where it was and new ones come last, which the tests that use an index or a slice depend on.
   */
  private readonly byId = new Map<string, CalendarEvent>();

  constructor(...events: CalendarEvent[]) {
    this.write({ added: events, updated: [], removed: [] });
  }

  get events(): readonly CalendarEvent[] {
    return [...this.byId.values()];
  }

  /**
   * Removals come last, so an id that is both written and removed ends up gone. The leftBehind
   * days of the writes are not stored; a test that wants them has to call changeEventOccurrence
   * itself.
   */
  write({ added, updated, removed }: SeriesWrites<CalendarEvent>): void {
    for (const event of [...added, ...updated]) this.byId.set(event.id, event);
    for (const { id } of removed) this.byId.delete(id);
  }

  get(id: string): CalendarEvent {
    const event = this.byId.get(id);
    // A series that an earlier step has deleted fails here with its id, before the series code is
    // called.
    if (!event) throw new Error(id);
    return event;
  }

  /**
   * The day names the occurrence as the series has it now. After a series has moved, later calls
   * must use its new days.
   */
  change(id: string, day: string, scope: SeriesScope, edit: (event: CalendarEvent) => CalendarEvent): void {
    this.write(changeEventOccurrence(this, { series: this.get(id), date: at(day), scope, edit }));
  }

  remove(id: string, day: string, scope: SeriesScope): void {
    this.write(removeEventOccurrence(this, { series: this.get(id), date: at(day), scope }));
  }

  /** The changed days that a series knows, by their titles and the days that they replace. */
  exceptionsOf(id: string): string[] {
    // The date is the day that the event replaces in its series, which can differ from the day on
    // which the event itself now starts.
    return detachedExceptionsOf(this.get(id), this).map(
      ({ event, date }) => `${event.title} ${date.formatDateKey()} ${event.categoryId}`,
    );
  }
}

/** Mondays from 3 March on; the 10th and the 24th were renamed, the 17th was cancelled. */
function meetings(): Events {
  // 3 March 2025 is a Monday, so the start is itself the first occurrence. The rule has no end, so
  // removing single days can't use the series up.
  const series = new CalendarEvent({
    id: 'weekly',
    categoryId: 'work',
    title: 'Meeting',
    start: at('2025-03-03T09:00'),
    recurrence: ruleOf({ frequency: 'weekly', byWeekdays: ['mo'] }),
  });
  const events = new Events(series);
  // The first change of a single day also gives the series its uid, here its own id, and the
  // changed day is linked by it.
  events.change('weekly', '2025-03-10', 'single', event => event.copyWith({ title: 'Guests' }));
  // This leaves no event behind, just an excluded day, so the store holds Meeting, Guests and
  // Outing in that order.
  events.remove('weekly', '2025-03-17', 'single');
  events.change('weekly', '2025-03-24', 'single', event => event.copyWith({ title: 'Outing' }));
  return events;
}

function titlesOf({ events }: Events): string[] {
  return events.map(({ title }) => title);
}

test('a day that was changed on its own is linked to its series', () => {
  const { events } = meetings();
  // Changed and cancelled days stand in one list, in the order of the edits. Only a linked event
  // tells the 10th from the cancelled 17th.
  expect(events[0]?.exDates?.map(date => date.formatDateKey())).toEqual([
    '2025-03-10',
    '2025-03-17',
    '2025-03-24',
  ]);
  // The replaced day carries the hour of the series: its start on 3 March at 09:00 plus 7 days
  // gives 10 March at 09:00.
  expect(events[1]).toMatchObject({
    title: 'Guests',
    icsUid: 'weekly_EXCLUDE_DATE_20250310',
    recurrenceId: '20250310',
    recurrenceIdDate: at('2025-03-10T09:00'),
    recurrence: null,
  });
});

test('changed days go with a series that is moved, to another calendar too', () => {
  const events = meetings();
  // The occurrence of Monday 31 March goes to Tuesday at 10:00, so the whole series shifts by one
  // day and one hour. Guests goes from the 10th to the 11th, and into the home calendar because it
  // was in the same calendar as its series.
  events.change('weekly', '2025-03-31', 'all', event =>
    moveItem(event, { start: at('2025-04-01T10:00') }).copyWith({ categoryId: 'home' }),
  );
  expect(events.exceptionsOf('weekly')).toEqual(['Guests 2025-03-11 home', 'Outing 2025-03-25 home']);
  // The cancelled 17th has to move to the 18th as well, or the meeting would come back there.
  expect(events.get('weekly').exDates?.map(String)).toEqual([
    '2025-03-11T10:00:00.000',
    '2025-03-18T10:00:00.000',
    '2025-03-25T10:00:00.000',
  ]);
});

test('a changed day follows its series, but for what was changed on it', () => {
  const events = meetings();
  const lengthen = (event: CalendarEvent, minutes: number) =>
    event.copyWith({ end: event.start?.add(minutes * microsPerMinute) });
  // Guests and Outing still have the length of the series, so they become 60 minutes long too.
  events.change('weekly', '2025-03-03', 'all', event => lengthen(event, 60));
  // From here on two more days differ: 31 March by its length alone, and 7 April by its day alone,
  // two days later than its series.
  events.change('weekly', '2025-03-31', 'single', event => lengthen(event, 30));
  events.change('weekly', '2025-04-07', 'single', event =>
    moveItem(event, { start: at('2025-04-09T09:00') }),
  );
  // Applies an edit to the whole series and returns the times of the two days added above,
  // followed by the days on which something could not follow. The series is read anew on each call
  // because the call before has replaced it.
  const change = (edit: (event: CalendarEvent) => CalendarEvent) => {
    const series = events.get('weekly');
    const writes = changeEventOccurrence(events, { series, date: at('2025-03-03'), scope: 'all', edit });
    events.write(writes);
    // The first three records are the series, Guests and Outing.
    const days = events.events.slice(3).map(({ title, start, end }) => `${title} ${start} ${end}`);
    return [...days, ...(writes.leftBehind ?? []).map(day => day.formatDateKey())];
  };
  // The two later days had the title of the series and take the new one. Guests and Outing have
  // titles of their own, so they keep them and are reported as left behind.
  expect(change(event => event.copyWith({ title: 'Sync' }))).toEqual([
    'Sync 2025-03-31T09:00:00.000 2025-03-31T09:30:00.000',
    'Sync 2025-04-09T09:00:00.000 2025-04-09T10:00:00.000',
    '2025-03-10',
    '2025-03-24',
  ]);
  // All days still had the hour 09:00, so all go to 11:00 and none is left behind. The own length
  // of 30 minutes and the own day, 9 April, stay.
  expect(change(event => moveItem(event, { start: at('2025-03-03T11:00') }))).toEqual([
    'Sync 2025-03-31T11:00:00.000 2025-03-31T11:30:00.000',
    'Sync 2025-04-09T11:00:00.000 2025-04-09T12:00:00.000',
  ]);
  // Now the day of the series changes: 31 March becomes 1 April, but the event on 9 April has a
  // day of its own. It stays while its occurrence goes from 7 to 8 April, and so it is reported.
  expect(change(event => moveItem(event, { start: at('2025-03-04T11:00') }))).toEqual([
    'Sync 2025-04-01T11:00:00.000 2025-04-01T11:30:00.000',
    'Sync 2025-04-09T11:00:00.000 2025-04-09T12:00:00.000',
    '2025-04-09',
  ]);
});

// With the device in China, 04:00 on 7 January is still 20:00 on the 6th in UTC, while 22:00 is
// 14:00 on the 7th. The shown day moves by one in both cases, the UTC day only in the second.
test.each(['04:00', '22:00'])(
  'a changed day of a series in UTC goes along by the day that is shown: to %s',
  hour => {
    const [start, startTimezone] = [wallTimeInZone(at('2025-01-06T09:00'), 'UTC'), 'UTC'];
    const recurrence = ruleOf({ frequency: 'weekly' });
    const events = new Events(
      new CalendarEvent({ id: 'weekly', categoryId: 'work', start, startTimezone, recurrence }),
    );
    // This day gets an hour of its own, so the later move of the series may change its day but not
    // its 15:00.
    events.change('weekly', '2025-01-13', 'single', event =>
      moveItem(event, { start: at('2025-01-13T15:00') }),
    );
    events.change('weekly', '2025-01-06', 'all', event =>
      moveItem(event, { start: at(`2025-01-07T${hour}`) }),
    );
    // Starts are compared by the clock of the device, since the stored ones are in UTC.
    expect(events.events.map(event => event.deviceStart()?.asWall())).toEqual(
      [`2025-01-07T${hour}`, '2025-01-14T15:00'].map(at),
    );
  },
);

test('a changed day that a series loses when it leaves UTC does not take the place of another one', () => {
  // In China the days begin in UTC the evening before.
  const start = at('2025-01-08T04:00');
  const [daily, weekly] = (['daily', 'weekly'] as const).map(frequency => ruleOf({ frequency }));
  // 04:00 on 8 January in China is 20:00 on 7 January in UTC, so each occurrence is stored under
  // the day before the one shown.
  const inUtc = { start: wallTimeInZone(start, 'UTC'), startTimezone: 'UTC', recurrence: daily };
  const events = new Events(
    new CalendarEvent({ id: 'daily', icsUid: 'daily', categoryId: 'caldav', ...inUtc }),
  );
  // This is 8 January in UTC but 9 January on the device.
  const changed = inUtc.start.addDays(1).formatDateKey();
  events.change('daily', changed, 'single', event => event.copyWith({ title: 'Guests' }));
  const here = { start, startTimezone: null, recurrence: weekly };
  // The weekly rule has 8 January and then the 15th, so the day of Guests is gone. Under its UTC
  // name, 8 January, it would replace the first occurrence of the new series; it has to be renamed
  // to the 9th.
  events.change('daily', inUtc.start.formatDateKey(), 'all', event => event.copyWith(here));
  expect(events.exceptionsOf('daily')).toEqual(['Guests 2025-01-09 caldav']);
});

test('changed days belong to the part of a cut series that has their day', () => {
  const events = meetings();
  // The cut leaves the 10th with the old part and hands the 24th to the new one, which gets a
  // record of its own and is found by its title. Outing keeps its title, as it was changed there.
  events.change('weekly', '2025-03-17', 'future', event => event.copyWith({ title: 'New' }));
  const next = events.events.find(({ title }) => title === 'New');
  expect(events.exceptionsOf('weekly')).toEqual(['Guests 2025-03-10 work']);
  expect(events.exceptionsOf(next?.id ?? '')).toEqual(['Outing 2025-03-24 work']);

  // Deleting the later part takes Outing along, while Guests belongs to the earlier part and
  // stays.
  events.remove(next?.id ?? '', '2025-03-17', 'all');
  expect(titlesOf(events)).toEqual(['Meeting', 'Guests']);
});

test('a changed day outlives the rule that gave it', () => {
  const events = meetings();
  // Without a rule no day is left for the changed ones to replace, so their links are cleared and
  // they stay as plain events.
  events.change('weekly', '2025-03-03', 'all', event => event.copyWith({ recurrence: null }));
  expect(events.events.map(({ title, icsUid }) => [title, icsUid])).toEqual([
    ['Meeting', 'weekly'],
    ['Guests', ''],
    ['Outing', ''],
  ]);
});

test('a changed day that repeats is a series of its own, and keeps its own changed days', () => {
  const events = meetings();
  const guests = events.events[1]?.id ?? '';
  const daily = ruleOf({ frequency: 'daily' });
  // The repeat cuts the link to the weekly series, so Guests can have changed days of its own.
  events.change(guests, '2025-03-10', 'all', event => event.copyWith({ recurrence: daily }));
  events.change(guests, '2025-03-12', 'single', event => event.copyWith({ title: 'Dinner' }));
  // Outing is still linked and goes with the weekly series; Guests and the Dinner that hangs on it
  // stay.
  events.remove('weekly', '2025-03-03', 'all');
  expect(titlesOf(events)).toEqual(['Guests', 'Dinner']);
});

test('in another rhythm days keep their dates, and those it does not have are free', () => {
  const events = meetings();
  const everySecondWeek = ruleOf({ frequency: 'weekly', interval: 2, byWeekdays: ['mo'] });
  // Every second Monday from 3 March gives the 3rd, 17th and 31st. The exclusion of the 17th still
  // has a day to act on; those of the 10th and 24th are dropped and their events become free.
  events.change('weekly', '2025-03-03', 'all', event => event.copyWith({ recurrence: everySecondWeek }));
  expect(events.get('weekly').exDates?.map(date => date.formatDateKey())).toEqual(['2025-03-17']);
  // 3 March remains before the cut, so the series is not used up and its record stays.
  events.remove('weekly', '2025-03-31', 'future');
  expect(titlesOf(events)).toEqual(['Meeting', 'Guests', 'Outing']);
});

test('cancelled days stay where they are when a series leaves an hour that clocks skip', () => {
  // On 9 March 2025 the clocks in New York go from 02:00 to 03:00, so 02:30 does not exist between
  // the start and the cancelled 12th. The shift must still count whole days.
  const series = new CalendarEvent({
    id: 'daily',
    start: at('2025-03-03T02:30'),
    startTimezone: 'America/New_York',
    recurrence: ruleOf({ frequency: 'daily' }),
    exDates: [at('2025-03-12T02:30')],
  });
  const events = new Events(series);
  const start = at('2025-03-03T05:00');
  events.change('daily', '2025-03-03', 'all', event => event.copyWith({ start, end: start }));
  expect(events.get('daily').exDates?.map(String)).toEqual(['2025-03-12T05:00:00.000']);
});

test('a series goes with its last day, and its changed days stay', () => {
  const events = meetings();
  // Five occurrences are 3, 10, 17, 24 and 31 March, three of them already excluded. The rule
  // needs an end here, because a series without one never counts as used up.
  events.change('weekly', '2025-03-03', 'all', event =>
    event.copyWith({ recurrence: event.recurrence?.copyWith({ count: 5 }) ?? null }),
  );
  events.remove('weekly', '2025-03-03', 'single');
  // With the 3rd gone too, this excludes the last day. The series is removed in the same write,
  // and Farewell is added without a link to it.
  events.change('weekly', '2025-03-31', 'single', event => event.copyWith({ title: 'Farewell' }));
  expect(events.events.map(({ title, icsUid }) => [title, icsUid])).toEqual([
    ['Guests', ''],
    ['Outing', ''],
    ['Farewell', ''],
  ]);
});

test('an anniversary that is changed for a year or from a year on is shown once', () => {
  // Counted from May 2020, the 100th day falls in 2020 and the 1000th in early 2023, on either
  // side of the cut on 1 May 2022.
  const nodes = [100, 1000].map(days => milestoneDays(days, ''));
  const wedding = specialEvent(
    'anniversary',
    '2020-05-01',
    { originYear: 2020, anniversary: new AnniversaryMilestones({ enabled: true, nodes }).toJson() },
    { id: 'wedding', categoryId: 'work', title: '结婚', recurrence: ruleOf({ frequency: 'yearly' }) },
  );
  const events = new Events(wedding);
  events.change('wedding', '2021-05-01', 'single', event => event.copyWith({ location: '云南' }));
  events.change('wedding', '2022-05-01', 'future', event => event.copyWith({ location: '北京' }));
  const shown = (from: string) =>
    buildAnniversaryEntries(events.events, at(from)).map(
      ({ item, nextDate }) => `${item.location} ${nextDate.formatDateKey()}`,
    );
  // The years are counted up to the start of each record, 2021 − 2020 = 1 and 2022 − 2020 = 2,
  // although 2025 is passed.
  expect(events.events.map(event => event.displayTitle(2025))).toEqual([
    '结婚纪念日',
    '结婚1周年纪念日',
    '结婚2周年纪念日',
  ]);
  // The calendar has it this year too, with a place of its own.
  expect(shown('2021-01-01')).toEqual(['null 2021-05-01']);
  // The first part ends before 2022, so the next date comes from the later part alone and is not
  // listed twice.
  expect(shown('2021-05-02')).toEqual(['北京 2022-05-01']);
  // Each milestone appears once across all three records: the first part keeps the 100th day, the
  // later part the 1000th, and the single year has none.
  expect(events.events.flatMap(anniversaryMilestoneItems).map(({ title }) => title)).toEqual([
    '结婚 · 100天（满100天）',
    '结婚 · 1000天（满1000天）',
  ]);
});

test('changed days are deleted with theirs', () => {
  const events = meetings();
  // The cut includes its own day, so Outing on the 24th goes, while Guests on the 10th stays with
  // what is left.
  events.remove('weekly', '2025-03-24', 'future');
  expect(titlesOf(events)).toEqual(['Meeting', 'Guests']);
  events.remove('weekly', '2025-03-03', 'future');
  expect(titlesOf(events)).toEqual([]);
});

test('in calendars elsewhere, changed days stay with their series', () => {
  const weekly = meetings().get('weekly');
  // Only the series is taken over, with its exclusions cleared, so it starts without changed days.
  const events = new Events(
    weekly.copyWith({ categoryId: 'google', icsUid: 'uid', etag: '1', remoteId: 'r', exDates: null }),
  );
  events.change('weekly', '2025-03-31', 'single', event => event.copyWith({ title: 'Guests' }));
  const [, guests] = events.events;
  // The changed day shares the uid of its series but not its etag or remoteId, which belong to the
  // record of the series.
  expect(guests).toMatchObject({ title: 'Guests', icsUid: 'uid', etag: '', remoteId: '' });
  expect(events.get('weekly').icsUid).toBe('uid');

  events.change('weekly', '2025-03-03', 'all', event => moveItem(event, { start: at('2025-03-04T09:00') }));
  expect(events.exceptionsOf('weekly')).toEqual(['Guests 2025-04-01 google']);
  // The series starts on 4 March since the move, so that is the day to name.
  events.remove('weekly', '2025-03-04', 'all');
  expect(events.events).toEqual([]);
});

// Each row gives the fields of a candidate, those of one more event beside it, and the replaced
// days that should be found. A candidate in another calendar counts unless that calendar has a
// series with the same uid, and the uid must match as a whole: uid2 is not uid.
test.each<[string, Partial<EventFields>, Partial<EventFields>, string[]]>([
  ['from a calendar file', { icsUid: 'uid', recurrenceId: '20250310' }, {}, ['2025-03-10']],
  ['without a readable day', { icsUid: 'uid_EXCLUDE_DATE_soon' }, {}, []],
  ['in the next calendar', { icsUid: 'uid_EXCLUDE_DATE_20250310', categoryId: 'home' }, {}, ['2025-03-10']],
  [
    'in the next calendar, which has a copy of the series',
    { icsUid: 'uid_EXCLUDE_DATE_20250310', categoryId: 'home' },
    { icsUid: 'uid', recurrence: ruleOf({ frequency: 'weekly' }) },
    [],
  ],
  ['of another series', { icsUid: 'uid2_EXCLUDE_DATE_20250310' }, {}, []],
])('a changed day %s', (_, exception, other, expected) => {
  const series = meetings().get('weekly').copyWith({ icsUid: 'uid' });
  // The fields of a row are spread last, so they can override the work calendar.
  const others = [exception, other].map(fields => new CalendarEvent({ categoryId: 'work', ...fields }));
  const found = detachedExceptionsOf(series, new Events(series, ...others));
  expect(found.map(({ date }) => date.formatDateKey())).toEqual(expected);
});
