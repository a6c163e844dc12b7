/*
 * Tests DateSectionState through its public methods and compares the outcome mostly as short
 * texts. Each test gets a fresh device whose clock stands at 10:00 on 30 December 2026, and the
 * expected default times and reminders depend on that moment. Sections are built either around a
 * stored item or empty for a new one, which has no dates until they are begun or filled in. Some
 * tests connect a title controller to the section, and the last ones put the section's fields back
 * into calendar events to see what would be stored.
 */
import { beforeEach, expect, test } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { Weekday } from '../../app_state/enumerations.ts';
import { AppSettings } from '../../app_state/settings/app_settings.ts';
import { noUsageEvents } from '../../app_state/usage_events.ts';
import { ClockTime } from '../../base/time/clock_time.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { deviceTimeZone, setDeviceTimeZone } from '../../base/time/device_zone.ts';
import { microsPerMinute } from '../../base/time/duration.ts';
import { toPickedDate } from '../../calendar_core/lunar/picked_date.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { toLocalWithTimezone } from '../../calendar_core/time/zone_conversion.ts';
import { findZone } from '../../calendar_core/time/zone_database.ts';
import { typedDates } from '../../calendar_core/typed_dates/form_dates.ts';
import { recogniseDateText } from '../../calendar_core/typed_dates/recognise_date_text.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { EventReminder } from '../../events/model/event_reminder.ts';
import { allDayReminderAt } from '../../events/operations/default_reminders.ts';
import { changeOccurrence } from '../../events/series/change_occurrence.ts';
import { exclusionDateFor } from '../../events/series/exclusion_dates.ts';
import { daysOf, seriesContext } from '../../events/series/fixtures/series.ts';
import { hasNewRepeat } from '../../events/series/schedule_changes.ts';
import { describeReminder } from '../../events/texts/reminder_text.ts';
import { sheetRepeatLabel } from '../../events/texts/repeat_text.ts';
import { SmartDateTextController } from '../typed_dates/smart_date_text_controller.ts';
import { DateSectionState } from './date_section.ts';

const newYork = 'America/New_York';
const tokyo = 'Asia/Tokyo';
const daily = new RecurrenceRule({ frequency: 'daily' });

let device: TestDevice;
let settings: AppSettings;

beforeEach(async () => {
  device = await createTestDevice({ now: at('2026-12-30 10:00') });
  settings = new AppSettings(device.preferences, device.clock);
  // Vitest runs a function returned from beforeEach as the cleanup after each test.
  return () => device[Symbol.asyncDispose]();
});

/**
 * Throws instead of returning null, so that a mistyped date fails with its own text and not as an
 * item without dates.
 */
function at(text: string): DateTime {
  const time = DateTime.parse(text);
  if (!time) throw new Error(text);
  return time;
}

type Fields = ConstructorParameters<typeof CalendarEvent>[0];

/**
 * Because an item is passed in, its reminders count as the user's own and do not follow the dates.
 */
function edit(start: string, end: string, fields: Fields = {}, kind: 'event' | 'todo' = 'event') {
  const item = new CalendarEvent({ start: at(start), end: at(end), ...fields });
  return new DateSectionState({ kind, item, clock: device.clock, settings, usage: noUsageEvents });
}

/**
 * Without an item the reminders are the usual ones, and are worked out again whenever the dates
 * change.
 */
function create(kind: 'event' | 'todo') {
  return new DateSectionState({ kind, clock: device.clock, settings, usage: noUsageEvents });
}

function times({ dates: { start, end, allDay } }: DateSectionState): string {
  const length = allDay ? 10 : 16;
  // Cuts off the year: 2027-01-04 10:00 becomes 01-04 10:00, and 01-04 for whole days. A wrong
  // year would therefore go unnoticed in these texts.
  return [start, end].map(time => time?.toIso().replace('T', ' ').slice(5, length)).join(' – ');
}

const day = (text: string) => toPickedDate(at(text));

// Each row changes a fresh item of 90 minutes. Moving the start carries the 90 minutes along,
// while a new end changes the length. Day 32 gives no solar date, so setStartDate returns before
// it changes anything.
test.each<[string, (section: DateSectionState) => void, string]>([
  ['another start keeps the length', s => s.setStartTime(new ClockTime(14, 0)), '01-04 14:00 – 01-04 15:30'],
  ['another day too', s => s.setDay(at('2027-02-01')), '02-01 10:00 – 02-01 11:30'],
  ['an earlier end', s => s.setEndTime(new ClockTime(10, 30)), '01-04 10:00 – 01-04 10:30'],
  [
    'a time before the start is on the next day',
    s => s.setEndTime(new ClockTime(6, 0)),
    '01-04 10:00 – 01-05 06:00',
  ],
  [
    'and one after it on the same again',
    s => {
      // The first call puts the end on 5 January. The second must not stay there, where 11:00
      // would mean 25 hours, but come back to the day of the start.
      s.setEndTime(new ClockTime(6, 0));
      s.setEndTime(new ClockTime(11, 0));
    },
    '01-04 10:00 – 01-04 11:00',
  ],
  [
    'a day before the start takes it along',
    s => s.setEndDate(day('2027-01-03')),
    '01-03 10:00 – 01-03 11:30',
  ],
  ['a length', s => s.chooseDuration('twoHours'), '01-04 10:00 – 01-04 12:00'],
  [
    'a day that does not exist',
    s => s.setStartDate({ ...day('2027-01-04'), day: 32 }),
    '01-04 10:00 – 01-04 11:30',
  ],
])('from 10:00 to 11:30: %s', (_, change, expected) => {
  const section = edit('2027-01-04 10:00', '2027-01-04 11:30');
  change(section);
  expect(times(section)).toBe(expected);
});

test('the length is the time that passes, also on the night the clocks change and in two zones', () => {
  const night = edit('2027-03-14 01:30', '2027-03-14 04:30', { startTimezone: newYork });
  // New York skips the hour from 02:00 to 03:00 that night, so 01:30 to 04:30 lasts two hours, not
  // three.
  expect(night.durationPreset).toBe('twoHours');
  night.setDay(at('2027-03-15'));
  // A day later no hour is skipped, and two hours from 01:30 end at 03:30.
  expect(times(night)).toBe('03-15 01:30 – 03-15 03:30');

  // Two hours in the air, against the clock.
  const flight = edit('2027-01-04 10:00', '2027-01-04 11:00', {
    startTimezone: tokyo,
    endTimezone: 'Asia/Shanghai',
  });
  // 10:00 in Tokyo is 01:00 UTC and 11:00 in Shanghai is 03:00 UTC.
  expect(flight.durationPreset).toBe('twoHours');
  // 09:30 in Shanghai is 01:30 UTC, half an hour after the start, so the end stays on the same day
  // although its clock shows less.
  flight.setEndTime(new ClockTime(9, 30));
  expect(times(flight)).toBe('01-04 10:00 – 01-04 09:30');
  // 08:00 in Shanghai is 00:00 UTC, an hour before the start, so this end belongs to the next day.
  flight.setEndTime(new ClockTime(8, 0));
  expect(times(flight)).toBe('01-04 10:00 – 01-05 08:00');
  flight.chooseDuration('oneHour');
  expect(times(flight)).toBe('01-04 10:00 – 01-04 10:00');
});

test('without zones it stays the same moment', () => {
  const china = findZone('Asia/Shanghai');
  if (china) setDeviceTimeZone(china);
  const section = edit('2027-03-14 01:30', '2027-03-14 04:30', { startTimezone: newYork });
  section.setZonesShown(false);
  // 01:30 in New York is 06:30 UTC and 04:30, after the change of clocks, is 08:30 UTC; Shanghai
  // is eight hours ahead of UTC.
  expect(times(section)).toBe('03-14 14:30 – 03-14 16:30');
  expect([section.hasZones, section.durationPreset]).toEqual([false, 'twoHours']);
  // A slip of the finger changes nothing.
  section.setZonesShown(true);
  expect([times(section), section.fields.startTimezone]).toEqual(['03-14 01:30 – 03-14 04:30', newYork]);
  section.setZonesShown(false);
  // Any change replaces the dates object, so the remembered zones no longer match it and both ends
  // get the zone of the device instead.
  section.setDay(at('2027-03-20'));
  section.setZonesShown(true);
  expect(section.fields).toMatchObject({ startTimezone: 'Asia/Shanghai', endTimezone: 'Asia/Shanghai' });
});

test('a flight that was a whole day for a moment does not last as long as its clocks are apart', () => {
  const flight = edit('2027-01-04 09:00', '2027-01-04 12:00', {
    startTimezone: tokyo,
    endTimezone: 'Europe/Paris',
  });
  flight.setAllDay(true);
  flight.setAllDay(false);
  // The start is the hour after the clock's 10:00 and the end is the usual hour later. Had the end
  // kept the Paris zone, 11:00 in Tokyo to 12:00 in Paris would last nine hours.
  expect([times(flight), flight.durationPreset]).toEqual(['01-04 11:00 – 01-04 12:00', 'oneHour']);
  expect(flight.fields.endTimezone).toBe(tokyo);
});

// An end at midnight does not count as a day of its own: 22:00 to 00:00 touches 30 December alone.
test.each([
  ['one evening, until midnight', '2026-12-30 22:00', '2026-12-31 00:00', '12-30 – 12-30'],
  ['several days', '2027-01-04 09:00', '2027-01-06 18:00', '01-04 – 01-06'],
])('whole days are those that it has: %s', (_, start, end, days) => {
  const section = edit(start, end, { startTimezone: tokyo });
  section.setAllDay(true);
  expect(times(section)).toBe(days);
  // The zone is dropped in the fields because the item was not a whole day when it came.
  expect(section.fields).toMatchObject({ allDay: true, startTimezone: null });
  section.setAllDay(false);
  const [first = '', last = ''] = days.split(' – ');
  expect(times(section)).toBe(`${first} 11:00 – ${last} 12:00`);
});

test('late in the evening a day gets its time in the morning', () => {
  // The next hour would be 24, past the end of the day, so setAllDay falls back to 9.
  device.clock.instant = at('2026-12-30 23:30').instant;
  const section = edit('2026-12-30', '2026-12-30', { allDay: true }, 'todo');
  section.setAllDay(false);
  expect(times(section)).toBe('12-30 09:00 – 12-30 09:00');
  expect([section.isMoment, section.durationText]).toEqual([true, '+ 时长']);
});

test('the reminders of whole days are others than those of times', () => {
  const section = create('event');
  section.begin();
  const texts = () =>
    section.reminders.map(({ trigger }) => describeReminder(trigger, section.dates.allDay)).join();
  // Begun at 10:00 without a start, the event takes the next full hour and lasts the usual one.
  expect([times(section), texts()]).toEqual(['12-30 11:00 – 12-30 12:00', '10分钟前']);
  // A change through fill lets the reminders follow, since nobody has chosen any yet.
  section.fill({ ...section.dates, allDay: true });
  expect(texts()).toBe('当天上午9点');
  // Who changes their mind finds what they had.
  section.setReminders([new EventReminder({ trigger: allDayReminderAt(3, 9) })]);
  // No reminders for times were put aside so far, so the defaults are taken, and the chosen ones
  // are kept for the switch back.
  section.setAllDay(false);
  expect(texts()).toBe('10分钟前');
  section.setAllDay(true);
  expect(texts()).toBe('提前3天上午9点');

  // What was set by hand is not changed by what is typed.
  section.setReminders([]);
  // An empty list is a choice too: it stays empty where the usual reminder would otherwise return.
  section.fill({ ...section.dates, allDay: false });
  expect(texts()).toBe('');
});

test('what starts before its usual reminder would ring is reminded of at its start', () => {
  const section = create('todo');
  const offset = () => section.reminders[0]?.trigger.offset;
  // Ten minutes before 10:05 is 09:55, which has passed at 10:00.
  section.begin({ start: at('2026-12-30 10:05') });
  expect(offset()).toBe(0);
  // The usual reminder of one item is no choice for the next one.
  section.rememberChoices();
  // For 10:30 the usual reminder rings at 10:20, still ahead, so it applies again.
  section.setStartTime(new ClockTime(10, 30));
  expect(offset()).toBe(10 * microsPerMinute);
  // The first reminder would again be too late, but with a repeat the usual offset is kept.
  section.change({ start: at('2026-12-30 10:05'), recurrence: daily });
  expect(offset()).toBe(10 * microsPerMinute);
});

test('a todo without a date keeps nothing of it', () => {
  const section = create('todo');
  expect(section.hasDate).toBe(false);
  section.begin({ start: at('2027-01-04 09:30') });
  section.takeRule(daily);
  expect(times(section)).toBe('01-04 09:30 – 01-04 09:30');
  // The rule and the reminders have to go together with the dates, for neither means anything
  // without a start.
  section.clear();
  expect(section.fields).toMatchObject({ start: null, end: null, recurrence: null, reminders: [] });
});

test('lunar dates are those that are shown, whatever year they move to', () => {
  const section = edit('2025-07-25', '2025-07-25', { allDay: true });
  // 25 July 2025 is the first day of the leap sixth month, which the label marks with 闰.
  const leapDay = toPickedDate(at('2025-07-25'), true);
  section.setStartDate(leapDay);
  section.takeRule(new RecurrenceRule({ frequency: 'yearly' }));
  const repeat = () => sheetRepeatLabel(section.dates.recurrence, section.dates);
  expect([leapDay.isLeapMonth, repeat()]).toEqual([true, '每年六月(闰)初一']);

  // 2026 has no such month.
  section.setStartDate(toPickedDate(at('2026-07-14'), true));
  expect([times(section), repeat()]).toEqual(['07-14 – 07-14', '每年六月初一']);
  // setDay always picks in the solar calendar, so the lunar data goes and the yearly label names
  // the solar day.
  section.setDay(at('2026-07-15'));
  expect([section.fields.specialData, repeat()]).toEqual([null, '每年的7月15号']);
});

test('days of a rule that were lunar are solar ones with a solar date', () => {
  const section = create('event');
  section.begin();
  section.fill(typedDates(recogniseDateText('每年农历八月十五晚上7点家宴', device.clock.now)));
  expect(sheetRepeatLabel(section.dates.recurrence, section.dates)).toBe('每年八月十五');
  // The rule holds month and day as lunar numbers. Changing the calendar has to align them to the
  // new start, or they would be read as a solar date.
  section.setDay(at('2026-12-31'));
  expect(sheetRepeatLabel(section.dates.recurrence, section.dates)).toBe('每年的12月31号');
});

test('a repeat that is picked after lunar words returns in their calendar', () => {
  const section = create('event');
  section.begin();
  // Title and section form a loop: the controller reads the section's current dates and hands what
  // it recognises back to fill.
  const title = new SmartDateTextController({
    clock: device.clock,
    settings,
    dates: () => section.dates,
    onRecognised: dates => section.fill(dates),
  });
  const words = '正月初二到正月初六春节远足';
  // Types one character at a time, since each prefix may be recognised as other dates, and those
  // must leave no trace in the final result.
  for (let length = 1; length <= words.length; length++) title.onTextChanged(words.slice(0, length));
  // The lunar year begins on 6 February 2027, so its second to sixth day are 7 to 11 February.
  expect([times(section), title.titleWithoutDates]).toEqual(['02-07 – 02-11', '春节远足']);
  section.takeRule(new RecurrenceRule({ frequency: 'yearly' }));
  expect(sheetRepeatLabel(section.dates.recurrence, section.dates)).toBe('每年正月初二');

  section.takeRule(null);
  title.onTextChanged('2月8日春节远足');
  expect(section.isLunar).toBe(false);
});

test('what was set by hand stays, whatever is typed', () => {
  const section = create('todo');
  const title = new SmartDateTextController({
    clock: device.clock,
    settings,
    dates: () => section.dates,
    onRecognised: dates => section.fill(dates),
  });
  title.onTextChanged('明天9点到11点开会');
  // Moves 09:00 to 10:30 by hand and keeps the two hours, so the end is 12:30.
  section.setStartTime(new ClockTime(10, 30));
  section.takeRule(daily);
  title.onTextChanged('后天9点到11点开会，带电脑');
  // The day still follows the words, from 31 December to 1 January, while time and rule stay as
  // set by hand.
  expect(times(section)).toBe('01-01 10:30 – 01-01 12:30');
  expect(section.dates.recurrence).toBe(daily);

  section.clear();
  title.onTextChanged('后天9点到11点开会，带电脑和投影仪');
  // After the dates were taken away by hand, the words bring none back, and so they remain part of
  // the title.
  expect([section.hasDate, title.titleWithoutDates]).toEqual([false, title.text]);
});

test('what is not touched goes back as it came', () => {
  const specialData = new SpecialDateData({ isLunar: true, lunarMonth: 8, lunarDay: 30 });
  const fields = {
    allDay: true,
    startTimezone: tokyo,
    startTimezoneDefinition: 'BEGIN:VTIMEZONE',
    specialData,
  };
  const section = edit('2027-01-04', '2027-01-04', fields);
  // Reminders do not pass through put, where the lunar data would be worked out anew. The stored
  // data does not fit 4 January, so any recalculation would show.
  section.setReminders([]);
  expect(section.fields).toMatchObject(fields);
});

test('a very long item can take place each day instead', () => {
  const section = edit('2027-03-01 22:00', '2027-03-20 06:00');
  expect(section.suggestion).toEqual({ isApplied: false, message: '当前是一条连续跨天的日程。' });
  section.applySuggestion();
  expect(times(section)).toBe('03-01 22:00 – 03-02 06:00');
  // The item spans 19 days and its first occurrence already reaches into the next day: 19 - 1 + 1
  // = 19 nights.
  expect([section.dates.recurrence?.count, section.suggestion]).toEqual([19, null]);

  // Fifteen days are the limit and not yet very long; the suggestion needs more than that.
  expect(edit('2027-03-01', '2027-03-16', { allDay: true }).suggestion).toBeNull();
});

test('each day, chosen for a very long item, asks how many times', () => {
  const section = edit('2027-01-04', '2027-01-25', { allDay: true }, 'todo');
  section.takeRule(daily);
  expect([times(section), section.suggestion?.message]).toEqual([
    '01-04 – 01-04',
    '已改为每天一条全天待办。',
  ]);
  // Skipping holidays is still an endless daily rule, so the question for a count remains.
  section.takeRule(daily.copyWith({ skipHolidays: true }));
  expect(section.suggestion?.isApplied).toBe(true);
  // From 4 to 25 January are 21 days apart, 22 counting both ends.
  section.takeCountedRule(daily.copyWith({ count: 22 }));
  expect(section.suggestion).toBeNull();

  const night = edit('2027-03-01 22:00', '2027-03-20 06:00');
  night.takeRule(daily);
  // A key in the title that changes no date.
  night.fill({ ...night.dates });
  // fill returns early when no date differs and leaves the dates object in place; the suggestion
  // compares by identity and would vanish with an equal copy.
  expect(night.suggestion?.message).toBe('已改为每天 22:00—次日06:00。');
  night.setStartTime(new ClockTime(21, 0));
  expect(night.suggestion).toBeNull();
});

test('what is stored in UTC is edited by the clock of the device, and stays in UTC', () => {
  const meeting = { startTimezone: 'UTC', endTimezone: 'UTC' };
  const section = edit('2027-01-04 00:30', '2027-01-04 01:30', meeting);
  // Expected values are computed from the zone of the device, so the test does not depend on where
  // it runs.
  const here = (text: string) => toLocalWithTimezone(at(text), 'UTC').asWall();
  expect([section.dates.start, section.hasZones]).toEqual([here('2027-01-04 00:30'), false]);
  expect(section.fields).toMatchObject({ start: at('2027-01-04 00:30'), startTimezone: 'UTC' });
  section.setStartTime(new ClockTime(9, 30));
  // Reads the fields back as a stored event: 09:30 has to be what the device shows, on the same
  // day as before.
  const moved = new CalendarEvent(section.fields).deviceStart();
  expect(moved?.toIso().slice(0, 16)).toBe(`${here('2027-01-04 00:30').formatDateKey()}T09:30`);
  section.change({ recurrence: daily });
  // A new repeat is stored in the zone of the device. Fixed to UTC, it would shift by an hour on
  // the device wherever clocks change.
  expect(section.fields.startTimezone).toBe(deviceTimeZone().name);
});

test('a series in UTC is edited by the clock of the device, on the days on which it is shown', () => {
  const recurrence = new RecurrenceRule({ frequency: 'weekly', byWeekdays: ['mo', 'we'] });
  // Early and late hours are included because there the device may show another day than UTC does.
  for (const hour of ['01:00', '11:00', '23:00']) {
    const stored = { startTimezone: 'UTC', endTimezone: 'UTC', recurrence };
    const section = edit(`2027-01-04 ${hour}`, '2027-01-04 23:30', stored);
    const { start } = section.dates;
    expect([start, section.hasZones]).toEqual([
      toLocalWithTimezone(at(`2027-01-04 ${hour}`), 'UTC').asWall(),
      false,
    ]);
    // The weekdays move with the day: where the device is eight hours ahead, Monday 23:00 UTC is
    // Tuesday 07:00, and the rule has to begin with Tuesday.
    expect(section.dates.recurrence?.byWeekdays?.[0]).toBe(Weekday.at((start?.weekday ?? 0) - 1));
    expect(section.fields).toMatchObject({ start: at(`2027-01-04 ${hour}`), ...stored });
    // One of these times may fall on another UTC day than the stored start, though the day on the
    // device stays the same.
    for (const clock of [new ClockTime(6, 30), new ClockTime(20, 0)]) {
      section.setStartTime(clock);
      const opened = new CalendarEvent({ ...stored, start: at(`2027-01-04 ${hour}`) });
      const moved = opened.copyWith(section.fields);
      expect(moved.deviceStart()?.asWall()).toEqual(start?.with({ hour: clock.hour, minute: clock.minute }));
      // A new hour may shift the weekdays in UTC, which must not count as a new repeat.
      expect(hasNewRepeat(opened, moved)).toBe(false);
    }
  }
});

test.each<[string, (section: DateSectionState) => void]>([
  ['on the next day', s => s.setDay(at('2027-01-20'))],
  [
    'on the next day at another hour',
    s => {
      s.setDay(at('2027-01-20'));
      s.setStartTime(new ClockTime(12, 0));
    },
  ],
  ['every day', s => s.change({ recurrence: daily.copyWith({ count: 20 }) })],
  ['without an end', s => s.change({ recurrence: s.dates.recurrence?.copyWith({ until: null }) ?? null })],
])('what becomes of a series does not depend on whether it is stored in UTC: %s', (_, change) => {
  const weekly = new RecurrenceRule({ frequency: 'weekly', until: at('2027-02-05') });
  for (const hour of ['03:00', '23:00']) {
    const inUtc = { start: at(`2027-01-04 ${hour}`), startTimezone: 'UTC', endTimezone: 'UTC' };
    const here = { start: toLocalWithTimezone(inUtc.start, 'UTC').asWall() };
    // Runs the same edit twice, on the series stored in UTC and on one with the same start written
    // in the device's time without a zone.
    const [days, expected] = [inUtc, here].map(times => {
      // Leaves out the second occurrence, so that the comparison also covers whether the excluded
      // day moves along correctly.
      const exDates = [times.start.addDays(7)];
      const series = new CalendarEvent({ ...times, end: times.start, recurrence: weekly, exDates });
      // The form opens the third occurrence, but the scope below applies its change to the whole
      // series.
      const date = times.start.addDays(14);
      const opened = series.copyWith({ start: date, end: date });
      const input = { kind: 'event', item: opened, clock: device.clock, settings } as const;
      const section = new DateSectionState({ ...input, usage: noUsageEvents });
      change(section);
      const edit = (event: CalendarEvent) => event.copyWith(section.fields);
      const changed = changeOccurrence(seriesContext, { series, date, scope: 'all', edit }).series;
      // Turns each remaining occurrence into the time the device shows, the one form in which both
      // series can be compared.
      return daysOf(changed, at('2027-03-12')).map(day =>
        changed
          .deviceStart(exclusionDateFor(changed, at(day)))
          ?.asWall()
          .toIso(),
      );
    });
    expect(days).toEqual(expected);
  }
});
