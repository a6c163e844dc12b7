/*
 * These tests send events through `eventToCloudJson` and back through `eventFromCloudJson`, as if
 * a second device had pulled them. Random events cover the full round trip and the one without
 * `ext_data`; a table of handmade rows covers incomplete or odd input. The device, its calendars
 * and `needs` are set up once and shared by all tests.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { randomFrom } from '../../../tests/harness/random.ts';
import { noEffects } from '../../app_state/effects.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { microsPerMinute } from '../../base/time/duration.ts';
import { CalendarAccountManager } from '../calendars/calendar_account_manager.ts';
import { CalendarEvent } from '../model/calendar_event.ts';
import { EventReminder, ReminderTrigger } from '../model/event_reminder.ts';
import { seriesContext } from '../series/fixtures/series.ts';
import { isCelebratedOnce } from '../special_days/anniversary_milestones.ts';
import { type EventFormNeeds, eventToCloudJson } from './event_form.ts';
import { RandomEvents } from './fixtures/random_event.ts';
import { eventFromCloudJson } from './read_event.ts';
import { cloudRecurrenceOf } from './repeat_fields.ts';

const { expander } = seriesContext;

/**
 * Both are filled in `beforeAll`, so `sent` and `pulled` work only inside tests.
 */
let device: TestDevice;
let needs: EventFormNeeds;

beforeAll(async () => {
  device = await createTestDevice();
  const calendars = new CalendarAccountManager(device, noEffects);
  // Has to finish before a test runs, since the conversions look calendars up in it.
  await calendars.load();
  needs = { calendars, expander, clock: device.clock };
});
afterAll(() => device.dispose());

/**
 * Going through JSON text drops undefined fields and leaves plain values, so the reader sees only
 * what can really be transmitted.
 */
const sent = (event: CalendarEvent): JsonObject => JSON.parse(JSON.stringify(eventToCloudJson(event, needs)));
/** The event as another device gets it. */
function pulled(data: JsonObject): CalendarEvent {
  // The ids are fixed: expected events therefore have the id `a` and the cloud id 7. With null for
  // the present event, nothing can be filled in from a stored one.
  const row = { id: '7', clientId: 'a', userData: '', isDeleted: false, updateTime: 1, data };
  return eventFromCloudJson(row, null, needs);
}

test('any event is the same on another device', () => {
  // A fixed seed gives the same 400 events on each run, so a failure can be repeated.
  const random = new RandomEvents(randomFrom(1));
  for (let number = 0; number < 400; number++) {
    const event = random.event('a');
    // The cloud keeps a repeat in its own form, for example with one end where the event has two,
    // so the expected event gets that form as well.
    const recurrence = cloudRecurrenceOf(event, expander);
    expect(pulled(sent(event))).toEqual(event.copyWith({ remoteId: '7', recurrence }));
  }
});

test('the flat fields alone give an event that has the same flat fields', () => {
  const random = new RandomEvents(randomFrom(2));
  for (let number = 0; number < 400; number++) {
    const event = random.event('a');
    // Only `ext_data` tells that an event is one of these.
    if (isCelebratedOnce(event) || event.specialData?.type === 'countdown') continue;
    // Without `ext_data` the event itself may lose details, so the comparison is between the flat
    // fields of the first and the second writing.
    const { ext_data: _, ...flat } = sent(event);
    const read = pulled(flat);
    const { ext_data: __, ...again } = sent(read);
    // An event without a year falls on another weekday, and a lunar month may be shorter.
    const { repeat_week_days, end_day } = again;
    // For a start year of 0 the two fields are taken from `again` itself, which leaves them out of
    // the check.
    expect(again).toEqual({ ...flat, ...(flat.start_year === 0 && { repeat_week_days, end_day }) });
    // Special days may come back with another start, for instance when their year is unknown; only
    // ordinary events must keep both times exactly.
    if ((event.specialData?.type ?? 'none') !== 'none') continue;
    expect([read.start, read.end]).toEqual([event.start, event.end]);
  }
});

test('rows of others are read as far as they make sense', () => {
  // 16 June 2025 is a Monday, which the row with only three weekday flags falls back on. The year
  // is text on purpose, the other parts are numbers.
  const at = { start_year: '2025', start_month: 6, start_day: 16, start_hour: 7, start_min: 30 };
  const start = DateTime.wall(2025, 6, 16, 7, 30);
  const before = (minutes: number) =>
    new EventReminder({ trigger: ReminderTrigger.relative('beforeStart', minutes * microsPerMinute) });
  // What code 9 means for a countdown; for other events it is 900 minutes before the start.
  const afterNineHours = new EventReminder({
    trigger: ReminderTrigger.relative('afterStart', 540 * microsPerMinute),
  });
  // The first day of the leap sixth month of 2025 is 25 July, the start expected for this row.
  const lunar = { isLunar: true, isLeapMonth: true, lunarMonth: 6, lunarDay: 1 };
  // What an empty row gives. `recurrence` is taken out, so that row says nothing about it.
  const { recurrence: _, ...untold } = new CalendarEvent({ id: 'a', remoteId: '7', color: 0xff9e9e9e });
  // Each pair holds a row and the part of the event that must come of it. Missing parts of an end
  // come from the start, so `end_hour` 9 alone gives 09:30 on the same day. Where `ext_data` has a
  // usable value it beats the flat field, as with `star`; a frequency of 1 is not usable, and
  // `repeat_type` 5 decides. The birthday on 29 February 1850, a date that never existed, loses
  // its year and starts in 2028, a leap year.
  const rows: readonly [object, object][] = [
    [{}, untold],
    [{ rss_id: 7 }, { categoryId: 'missing_calendar' }],
    [at, { start, end: start, specialData: null }],
    [{ ...at, end_day: 18 }, { end: start.addDays(2) }],
    [
      { color: -1, is_star: 1 },
      { color: 0xffffffff, star: true },
    ],
    [{ is_star: 1, ext_data: '{"star":false}' }, { star: false }],
    [{ ...at, is_lunar: '1' }, { start }],
    [
      { ...at, start_day: 1, is_lunar: 1, start_leap_month: 1, end_leap_month: 1, end_hour: 9 },
      {
        start: DateTime.wall(2025, 7, 25, 7, 30),
        end: DateTime.wall(2025, 7, 25, 9, 30),
        specialData: lunar,
      },
    ],
    [
      { ...at, event_type: 2, start_year: 1850, start_month: 2, start_day: 29, rss_id: 9 },
      {
        start: DateTime.wall(2028, 2, 29, 7, 30),
        categoryId: 'default_category_birthday',
        specialData: { type: 'birthday', originYear: 0 },
        recurrence: { frequency: 'yearly' },
      },
    ],
    [{ remind_list: '5, 0,abc,9' }, { reminders: [before(15), before(900)] }],
    [
      { event_type: 1, remind_list: '9', ext_data: { specialData: { type: 3 } } },
      { reminders: [afterNineHours], categoryId: 'default_category_countdown', recurrence: null },
    ],
    [{ remind_list: '', remind_type: 4 }, { reminders: [before(10)] }],
    [
      { ...at, event_type: 1, remind_type: 4, ext_data: { anniversary: { version: 2, annual: false } } },
      { reminders: null, recurrence: null },
    ],
    [
      { exclude_date: '20250617,2025-06-18,20250619' },
      { exDates: [DateTime.wall(2025, 6, 17), DateTime.wall(2025, 6, 19)] },
    ],
    [{ ...at, repeat_type: 2, repeat_week_days: '1,1,1' }, { recurrence: { byWeekdays: ['mo'] } }],
    [
      { ...at, repeat_type: 5, ext_data: { recurrence: { frequency: 1 } } },
      { recurrence: { byWeekdays: ['mo', 'tu', 'we', 'th', 'fr'] } },
    ],
  ];
  // The row stands on both sides so that a failure shows which one it was.
  for (const [row, event] of rows) expect([row, pulled(row as JsonObject)]).toMatchObject([row, event]);
});
