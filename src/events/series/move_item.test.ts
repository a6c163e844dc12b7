import { afterEach, beforeEach, expect, test } from 'vitest';
import { deviceTimeZone, setDeviceTimeZone } from '../../base/time/device_zone.ts';
import { utcRules } from '../../base/time/zone_rules.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { findZone } from '../../calendar_core/time/zone_database.ts';
import { CalendarEvent } from '../model/calendar_event.ts';
import { at } from './fixtures/series.ts';
import { moveItem } from './move_item.ts';

const initialZone = deviceTimeZone();
beforeEach(() => setDeviceTimeZone(findZone('Asia/Shanghai') ?? utcRules));
afterEach(() => setDeviceTimeZone(initialZone));

test('a flight dropped on another day keeps its zones and its length, though clocks change', () => {
  const flight = new CalendarEvent({
    start: at('2025-03-03T20:00'),
    startTimezone: 'America/New_York',
    end: at('2025-03-04T09:00'),
    endTimezone: 'Europe/Berlin',
  });
  const moved = moveItem(flight, { start: at('2025-03-10T09:00') });
  expect([moved.start, moved.end].map(String)).toEqual([
    '2025-03-09T21:00:00.000',
    '2025-03-10T09:00:00.000',
  ]);
});

test('days move by days, and a lunar date with them', () => {
  const festival = new CalendarEvent({
    start: at('2025-10-06'),
    end: at('2025-10-07'),
    allDay: true,
    specialData: new SpecialDateData({ isLunar: true, lunarMonth: 8, lunarDay: 15 }),
  });
  const { start, end, specialData } = moveItem(festival, { start: at('2025-10-21T09:30') });
  expect([start, end].map(String)).toEqual(['2025-10-21T00:00:00.000', '2025-10-22T00:00:00.000']);
  expect(specialData).toMatchObject({ lunarMonth: 9, lunarDay: 1 });
});
