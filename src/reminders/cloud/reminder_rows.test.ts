/*
 * Follows four events from the calendar to the rows that the service would get. ItemReminders
 * plans their reminders for a fixed period, and rowsByItem groups these by item and merges those
 * of the same instant. The clock and the zone of the device are set by hand, so the expected
 * instants don't depend on the machine that runs the test.
 */
import { expect, test } from 'vitest';
import { ManualClock } from '../../../host/testing/manual_clock.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { setDeviceTimeZone } from '../../base/time/device_zone.ts';
import { microsPerHour } from '../../base/time/duration.ts';
import { StatutoryDayTable } from '../../calendar_core/days/statutory_day_table.ts';
import { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { findZone } from '../../calendar_core/time/zone_database.ts';
import { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { EventReminder, ReminderTrigger } from '../../events/model/event_reminder.ts';
import { EventItemSource } from '../../events/range/event_item_source.ts';
import { AnniversaryMilestones, milestoneDays } from '../../events/special_days/anniversary_milestones.ts';
import { ItemReminders } from '../plan/item_reminders.ts';
import { rowsByItem } from './reminder_rows.ts';

/**
 * Counted from the midnight at which an all-day event starts, so it rings at 09:00.
 */
const atNine = [new EventReminder({ trigger: ReminderTrigger.relative('afterStart', 9 * microsPerHour) })];
const anHourBefore = [new EventReminder({ trigger: ReminderTrigger.relative('beforeStart', microsPerHour) })];

test('the service hears of the user’s own calendars alone, and once of what rings at the same time', () => {
  // Comes before the rows are made: an item without a zone of its own is sent with that of the
  // device.
  setDeviceTimeZone(findZone('Asia/Shanghai') ?? expect.unreachable());
  const now = DateTime.wall(2026, 3, 1);
  const meeting = {
    title: 'Meeting',
    start: DateTime.wall(2026, 3, 10, 10),
    startTimezone: 'Europe/Berlin',
    reminders: anHourBefore,
  };
  // No 29 February lies between, so 365 days after 10 March 2025 is 10 March 2026, the day of the
  // first anniversary. Both reminders ring at nine that day.
  const wedding = new CalendarEvent({
    ...{ id: 'wedding', categoryId: 'own', title: '结婚', allDay: true, reminders: atNine },
    start: DateTime.wall(2025, 3, 10),
    recurrence: new RecurrenceRule({ frequency: 'yearly' }),
    specialData: new SpecialDateData({
      type: 'anniversary',
      originYear: 2025,
      anniversary: new AnniversaryMilestones({
        enabled: true,
        nodes: [milestoneDays(365, '一年')],
        reminder: 1,
      }).toJson(),
    }),
  });
  // The last meeting names a calendar that doesn't exist, so the lookup gives null for it.
  const events = [
    new CalendarEvent({ ...meeting, id: 'own', categoryId: 'own', remoteId: '7' }),
    new CalendarEvent({ ...meeting, id: 'outside', categoryId: 'outside' }),
    new CalendarEvent({ ...meeting, id: 'lost', categoryId: 'unknown' }),
    wedding,
  ];
  const calendars = ['own', 'outside'].map(
    id => new CalendarCategory({ id, name: id, accountId: id === 'own' ? 'default_account' : 'caldav' }),
  );
  const source = new ItemReminders({
    kind: 'event',
    items: () => new EventItemSource({ events }).items,
    async whenLoaded() {},
    calendars: { findCalendarCategory: id => calendars.find(calendar => calendar.id === id) ?? null },
    expander: new RecurrenceExpander(new StatutoryDayTable()),
    clock: new ManualClock(now.instant),
    settings: { allDayReminderHour: 9 },
  });
  // Ends on 26 December 2026, before the anniversary of 2027, which would add a second row.
  const period = { now: now.instant, until: now.addDays(300).instant };
  const items = rowsByItem(source.things().flatMap(thing => source.remindersOf(thing, period)));
  expect([...items.keys()]).toEqual(['own', 'wedding']);
  // Berlin is one hour ahead of UTC on 10 March, so the meeting starts at 09:00 UTC and rings at
  // 08:00. The row keeps the zone of the meeting, not that of the device.
  expect(items.get('own')?.rows).toMatchObject([
    {
      timezone: 'Europe/Berlin',
      by_clock: false,
      trigger_time: Date.UTC(2026, 2, 10, 8),
      start_time: Date.UTC(2026, 2, 10, 9),
    },
  ]);
  // The rows share their trigger time but not their title, so withTwin keeps one row and joins the
  // titles.
  expect(items.get('wedding')?.rows.map(({ title }) => title)).toEqual([
    '结婚1周年纪念日 / 结婚 · 一年（满365天）',
  ]);
});
