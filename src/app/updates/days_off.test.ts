/*
 * Follows days off and make-up workdays from where they are announced to the marks in the
 * calendar. The first test takes them from a local test service through a whole start of the app.
 * The others hand them straight to a `WorkStateCache`, either as snapshots with a version or as
 * answers of the public list read by `askDaysOff`. Opening a second cache on the same device shows
 * what was really stored, apart from what the first one holds in memory.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { TestService } from '../../../tests/servers/test_service.ts';
import type { Services } from '../../app_state/services.ts';
import { ValueNotifier } from '../../base/change/change_notifier.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { microsPerMinute } from '../../base/time/duration.ts';
import { StatutoryDayTable } from '../../calendar_core/days/statutory_day_table.ts';
import { dayLabelsKey } from '../../calendar_core/festivals/day_labels.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { EventReminder, ReminderTrigger } from '../../events/model/event_reminder.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { ringingsOf } from '../../platform/planned_days.ts';
import { OpenedPages } from '../shell/opened_pages.ts';
import { _appInit } from '../start/app_init.ts';
import { createServices } from '../start/app_services.ts';
import { startServices } from '../start/fixtures/start_services.ts';
import { askDaysOff } from './ask_days_off.ts';
import { WorkStateCache } from './work_state_cache.ts';

const newYear = DateTime.wall(2027, 1, 1);
const saturday = DateTime.wall(2027, 1, 9);
/**
 * The state 班 marks a workday and 休 a day off. Here a Saturday becomes a workday.
 */
const makeUpDay = { date: '20270109', state: '班' };

beforeEach(() => {
  vi.spyOn(console, 'info').mockReturnValue();
});

test('a new workday reaches the month, the series and its reminders at once, and counts from the first page of the next start', async () => {
  const dataFolder = await mkdtemp(join(tmpdir(), 'service-'));
  onTestFinished(() => rm(dataFolder, { recursive: true }));
  const workdays = { version: '2612', data: [makeUpDay] };
  await writeFile(join(dataFolder, 'workdays.json'), JSON.stringify(workdays));
  const service = await TestService.start({ dataFolder });
  const earlier = await createTestDevice({ now: DateTime.wall(2027, 1, 6, 9), service: service.address });
  // The badge comes first and the titles follow, so a Saturday that is marked and has the meeting
  // gives 班 and 晨会.
  const seenOf = (services: Services) => [
    services.get(dayLabelsKey).forDate(saturday).badge,
    ...services
      .get(agendaItemsKey)
      .viewEntriesOfRange(saturday, saturday)
      .map(({ title }) => title),
  ];
  // Without a plan there are no reminders, and the answer is false. The instant is turned into
  // device time before its day is compared.
  const rings = async ({ reminders }: TestDevice) =>
    ringingsOf((await reminders.readPlan())?.reminders ?? []).some(({ time }) =>
      DateTime.fromInstant(time).toDeviceTime().isSameDay(saturday),
    );

  const services = await startServices(earlier);
  const tenMinutesBefore = ReminderTrigger.relative('beforeStart', 10 * microsPerMinute);
  // A daily series that skips days off. It reaches the Saturday only through the make-up workday,
  // with a reminder at 7:50 for the start at 8:00.
  await services.get(eventManagerKey).addEventList([
    new CalendarEvent({
      ...{ title: '晨会', start: DateTime.wall(2027, 1, 4, 8), end: DateTime.wall(2027, 1, 4, 9) },
      recurrence: new RecurrenceRule({ frequency: 'daily', skipHolidays: true }),
      reminders: [new EventReminder({ trigger: tenMinutesBefore })],
    }),
  ]);
  // The workdays arrive in the background after the start, so the checks are repeated until they
  // hold.
  await vi.waitFor(() => expect(seenOf(services)).toEqual(['班', '晨会']));
  await vi.waitFor(async () => expect(await rings(earlier)).toBe(true));
  // The service is gone before the next start, which can then rely only on what the device has
  // stored.
  await service[Symbol.asyncDispose]();

  await using device = await earlier.reopen();
  const later = createServices(
    device,
    { isVisible: new ValueNotifier(true), vibrate() {} },
    new OpenedPages(),
  );
  let first: readonly string[] = [];
  await _appInit(device, later, {
    showHome() {
      // Taken at the moment the home page is shown, so marks that arrive later cannot make the
      // test pass.
      first = seenOf(later);
    },
    async whenIdle() {},
  });
  expect(first).toEqual(['班', '晨会']);
});

/**
 * Each call builds a new table and cache on the same preferences. A day without a mark leaves its
 * place empty, so ",班" means that only the Saturday is marked.
 */
function openCache({ preferences }: TestDevice) {
  const table = new StatutoryDayTable();
  const cache = new WorkStateCache(preferences, table);
  cache.ensureLoaded();
  return { cache, marks: () => [newYear, saturday].map(day => table.statutoryDayMark(day)).join() };
}

const snapshot = (version: string, ...data: readonly JsonObject[]) => ({ version, data });

test('days off count once they are stored, and only newer and whole ones', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  await using device = await createTestDevice();
  const { cache, marks } = openCache(device);
  // Only the first write fails. Later ones go through to the real preferences.
  const full = vi.spyOn(device.preferences, 'write').mockRejectedValueOnce(new Error('The disk is full'));
  // Offered all at once. The first fails with its write and must not count, so the same version is
  // accepted the second time. 2612 is then older than 2613 and is refused without a write, which
  // makes two writes in all.
  const offers = [snapshot('2613', makeUpDay), snapshot('2613', makeUpDay), snapshot('2612', makeUpDay)];
  const outcomes = await Promise.all(offers.map(offer => cache.offerRemoteSnapshot(offer)));
  expect(outcomes).toEqual([false, true, false]);
  expect(full).toHaveBeenCalledTimes(2);
  expect(marks()).toBe(',班');

  // There is no 30 February. One such entry refuses the whole snapshot, although the other day in
  // it is valid.
  const halfDamaged = snapshot('2614', makeUpDay, { date: '20270230', state: '休' });
  const tooMany = Array.from({ length: 10_000 }, (_, day) => ({
    date: DateTime.wall(2030, 1, 1 + day)
      .formatDateKey()
      .replaceAll('-', ''),
    state: '休',
  }));
  for (const offer of [null, '', halfDamaged, snapshot('2614', ...tooMany)]) {
    expect(await cache.offerRemoteSnapshot(offer)).toBe(false);
  }
  expect(openCache(device).marks()).toBe(',班');

  // Breaks off in the middle, so no version can be read from it. Only the mark of New Year's Day
  // remains, and 2613 is accepted again.
  await device.preferences.write({ work_state_snapshot_v1: '{"version":' });
  const damaged = openCache(device);
  expect(damaged.marks()).toBe('休,');
  expect(await damaged.cache.offerRemoteSnapshot(offers[0])).toBe(true);
});

/**
 * `isOffDay` is unknown so that a case can also pass something other than a boolean.
 */
const day = (date: string, isOffDay: unknown) => ({ name: '元旦', date, isOffDay });
const thisYear = { days: [day('2027-01-01', true), day('2027-01-09', false)] };
/**
 * The file of 2028 also names the last day of 2027, which counts only if the file of 2027 has days
 * of its own.
 */
const nextYear = { days: [day('2027-12-31', true), day('2028-01-01', true)] };

// A number is answered as a status, anything else as a JSON body. The expected marks stand for 1
// January, 9 January and 31 December 2027 and 1 January 2028. "休,,," is what the table shows
// without the list, so it is also the result of each refusal.
test.each<[string, body: readonly [unknown, unknown], expected: string]>([
  ['the next year is not announced', [thisYear, { days: [] }], '休,班,,'],
  ['its file names the last days of this one', [thisYear, nextYear], '休,班,休,休'],
  ['these days alone are not a year', [{ days: [] }, nextYear], '休,,,休'],
  ['a file is missing', [404, nextYear], '休,,,休'],
  ['nothing is there', [404, 404], '休,,,'],
  ['the list refuses', [thisYear, 503], '休,,,'],
  ['a day is damaged', [thisYear, { days: [day('2028-01-01', 'yes')] }], '休,,,'],
  ['a date is damaged', [thisYear, { days: [day('2028-13-01', true)] }], '休,,,'],
  ['another page answers', ['<html>', nextYear], '休,,,'],
])('the public list of days off: %s', async (_, answers, expected) => {
  await using device = await createTestDevice({ now: DateTime.wall(2027, 6, 1) });
  const address = 'https://days.example/list';
  answers.forEach((answer, index) => {
    device.http.on(`GET ${address}/${2027 + index}.json`, () =>
      typeof answer === 'number' ? { status: answer } : { body: JSON.stringify(answer) },
    );
  });
  const table = new StatutoryDayTable();
  const cache = new WorkStateCache(device.preferences, table);
  const ask = async () => cache.offerDays(await askDaysOff({ ...device, servers: { daysOff: address } }));
  // A failed request and refused days both end as false, and the table must then be unchanged.
  const isNew = await ask().catch(() => false);
  const days = [newYear, saturday, DateTime.wall(2027, 12, 31), DateTime.wall(2028, 1, 1)];
  expect(days.map(day => table.statutoryDayMark(day)).join()).toBe(expected);
  expect(isNew).toBe(expected !== '休,,,');
  // The same days once more are no news. Days that come with a version replace them.
  expect(await ask().catch(() => false)).toBe(false);
  // `marks` covers only the first two of the four days, so "休,班,休,休" is compared as "休,班".
  expect(openCache(device).marks()).toBe(expected.split(',').slice(0, 2).join());
  expect(await cache.offerRemoteSnapshot(snapshot('2612', makeUpDay))).toBe(true);
});
