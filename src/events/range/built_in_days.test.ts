/*
 * Checks which festivals and solar terms a range yields, and which reminders they carry before
 * loading, after loading and after saving. The store reads and writes the preferences of one test
 * device, so a second load shows what was really written. A table then checks how category, id and
 * title decide the key of an item.
 */
import { expect, test } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { HolidayCalendar } from '../../calendar_core/festivals/holiday_calendar.ts';
import { HolidayItem } from '../../calendar_core/festivals/holiday_item.ts';
import { EventReminder, ReminderTrigger } from '../model/event_reminder.ts';
import { BuiltInDays } from './built_in_days.ts';
import { BuiltInEventReminderStore } from './built_in_event_reminder_store.ts';
import { builtinDayKey } from './builtin_day_key.ts';

/**
 * In the second item `year`, `month` and `day` hold a rule, not a date: 5, 2 and 7 give the second
 * Sunday of May, as expected below.
 */
const calendar = new HolidayCalendar([
  new HolidayItem({ id: 7, type: 'lunar', name: '腊八节', month: 12, day: 8, enable: true }),
  new HolidayItem({ id: 9, type: 'variation', name: '母亲节', year: 5, month: 2, day: 7, enable: true }),
]);
const reminder = new EventReminder({ trigger: ReminderTrigger.relative('beforeStart', 0) });

test('festivals and solar terms of a range, each with the reminders that hold for all years', async () => {
  await using device = await createTestDevice();
  // One list has an unreadable entry and one value is no list at all. Neither may cost the
  // readable reminders.
  await device.preferences.write({
    built_in_event_reminders_v1: JSON.stringify({
      'holiday:7': [reminder.toJson(), { trigger: 'odd' }],
      'solar_term:冬至': [reminder.toJson()],
      'solar_term:大雪': 'odd',
    }),
  });
  const reminders = new BuiltInEventReminderStore(device.preferences);
  const days = new BuiltInDays({ calendar }, reminders);
  const december = () => days.itemsBetween(DateTime.wall(2022, 12, 1), DateTime.wall(2023, 1, 5));
  // Nothing is loaded yet, so the counts are 0. The festival's id ends in `_2` because lunar 12-08
  // falls twice in 2022, in January and on 30 December.
  expect(
    december().map(item => `${item.id} ${item.start?.formatDateKey()} ${item.reminders?.length}`),
  ).toEqual([
    'holiday_7_2022_2 2022-12-30 0',
    'solar_term_2022_大雪 2022-12-07 0',
    'solar_term_2022_冬至 2022-12-22 0',
    'solar_term_2023_小寒 2023-01-05 0',
  ]);
  await reminders.load();
  expect(december().map(item => item.reminders?.length)).toEqual([1, 0, 1, 0]);
  expect(december()[0]).toBe(december()[0]);

  const solstice = december()[2];
  // An empty list removes the key, and the load that follows proves that the removal was stored.
  if (solstice) await reminders.save(solstice, []);
  await reminders.load();
  expect(december().map(item => item.reminders?.length)).toEqual([1, 0, 0, 0]);
  const [mothersDay] = days.itemsBetween(DateTime.wall(2025, 5, 11), DateTime.wall(2025, 5, 11));
  expect(mothersDay).toMatchObject({
    title: '母亲节',
    description: '每年5月第二个星期日',
    recurrence: { byMonths: ['may'], monthlyType: { weekNumber: 2, weekday: 'su' } },
  });
});

// A festival's key comes from its id, a term's from its title. `holiday_7_25` has none because the
// year needs four digits.
test.each([
  ['default_category_holiday', 'holiday_7_2025', '腊八节', 'holiday:7'],
  ['default_category_holiday', 'holiday_7_2022_2', '腊八节', 'holiday:7'],
  ['default_category_holiday', 'holiday_7_25', '腊八节', null],
  ['default_category_none', 'holiday_7_2025', '腊八节', null],
  ['default_category_solar_term', 'solar_term_2025_清明', '清明', 'solar_term:清明'],
  ['default_category_solar_term', 'solar_term_2025_', '', null],
])('the key of %s %s', (categoryId, id, title, key) => {
  expect(builtinDayKey({ categoryId, id, title })).toBe(key);
});
