/*
 * Checks clashes, plan checks, usual hours and fallback times against a calendar written as short
 * time texts. Events are named after their times, so that the expected titles show which one is
 * meant.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import { findConflictGroups, getConflictGroupsSmartFreeSlots } from './conflicts.ts';
import { describeFallbackSlots } from './fallback_slots.ts';
import { checkPlanSuggestions, describePlanCheckReport } from './plan_checks.ts';
import { learnPlanningWindow } from './plan_times.ts';
import { readPlan } from './planned_events.ts';

/** Reads a time like "09:00-10:30", on Thursday 7 January 2027, or like "+1 09:00-10:30" on the day after. */
function timesOf(text: string) {
  const [, days = '0', ...clock] = /^(?:\+(\d) )?(\d+):(\d+)-(\d+):(\d+)$/.exec(text) ?? [];
  const [hour = 0, minute = 0, endHour = 0, endMinute = 0] = clock.map(Number);
  const day = DateTime.wall(2027, 1, 7 + Number(days));
  // Hours above 23 run on into the next day, so 23:00-25:00 ends at 01:00.
  return { start: day.with({ hour, minute }), end: day.with({ hour: endHour, minute: endMinute }) };
}

const busyAt = (...spans: readonly string[]) =>
  spans.map(text => ({ id: text, title: text, allDay: false, ...timesOf(text) }) as ViewEntry);

// In the second case 09:00-10:00 and 10:30-12:00 share no time, but 09:30-11:00 joins them. The
// entries are given out of order to show that they get sorted.
test.each([
  ['they only touch', '09:00-10:00 10:00-11:00', ''],
  ['by way of another', '10:30-12:00 09:00-10:00 09:30-11:00', '09:00-10:00 09:30-11:00 10:30-12:00'],
])('clashes: %s', (_, spans, expected) => {
  const groups = findConflictGroups(busyAt(...spans.split(' ')));
  expect(groups.flat().map(({ title }) => title)).toEqual(expected.split(' ').filter(Boolean));
});

// With no other entries, the span of the clash itself is left, 14:00-16:00. A later entry on the
// same day stretches it up to its own start, and one on the next day does not.
test.each([
  [[], '14:00-16:00'],
  [['17:00-18:00'], '14:00-17:00'],
  [['+1 09:00-10:00'], '14:00-16:00'],
  [['16:00-17:00', '18:00-19:00'], '14:00-16:00 17:00-18:00'],
  [['16:00-17:00'], ''],
  [['13:00-14:00'], '14:00-16:00'],
])('the time around a clash beside %j', (others, expected) => {
  const busy = busyAt('14:00-15:00', '14:30-16:00', ...others);
  const [found] = getConflictGroupsSmartFreeSlots(busy, findConflictGroups(busy));
  const slots = found?.slots.map(({ start, end }) => `${start.slice(11, 16)}-${end.slice(11, 16)}`);
  expect(slots?.join(' ')).toBe(expected);
});

const planned = (...spans: readonly string[]) =>
  readPlan(
    spans
      .map(text => {
        const { start, end } = timesOf(text);
        return JSON.stringify({ title: `新${text}`, start: start.toIso(), end: end.toIso() });
      })
      .join('\n'),
  ).events;

// 23:30 is the last end allowed without words for the night, and 23:31 is rejected. The first case
// is still warned about, because the default hours end at 21:00.
test.each([
  ['22:00-23:30', '', '超出默认的白天安排时段'],
  ['22:00-23:31', '', '时间过早或过晚，缺少明确的凌晨/深夜安排指令'],
  // This ends at one o'clock of the next day.
  ['23:00-25:00', '', '时间过早或过晚，缺少明确的凌晨/深夜安排指令'],
  ['23:00-25:00', '晚上看球', ''],
  ['05:59-07:00', '', '时间过早或过晚，缺少明确的凌晨/深夜安排指令'],
  ['10:00-11:00', '', ''],
  ['10:00-11:01', '', '与现有日程冲突：11:00-12:00'],
  ['15:00-14:00', '', '结束时间早于或等于开始时间'],
])('a plan for %s %s', (span, input, expected) => {
  const report = describePlanCheckReport(checkPlanSuggestions(planned(span), busyAt('11:00-12:00'), input));
  // Drops everything up to the first comma, which is the heading, time and title, and leaves the
  // reason.
  expect(report.split('，').slice(1).join('，')).toBe(expected);
});

test('what a plan says of itself', () => {
  const { kept, rejected, warned } = checkPlanSuggestions(
    [...planned('14:30-15:30', '14:00-15:00'), ...readPlan('{"title":"没有时间"}').events],
    [],
    '',
  );
  // The earlier event wins, although it was written second.
  expect(kept.map(({ title }) => title)).toEqual(['新14:00-15:00']);
  expect(describePlanCheckReport({ rejected, warned })).toBe(`### 已自动过滤的建议
- --:--~--:-- 没有时间，缺少开始或结束时间
- 14:30~15:30 新14:30-15:30，与本次规划中的其它建议冲突：新14:00-15:00`);
});

// In minutes of the day, 510 is 08:30 and 1200 is 20:00. Three entries are enough to learn from,
// while two give the default of 08:00 to 21:00.
test.each([
  [['09:00-17:00', '09:30-18:00', '10:00-18:30'], 510, 1200, true],
  [['12:00-16:00', '12:00-16:00', '12:00-16:00'], 480, 1230, true],
  [['09:00-17:00', '09:30-18:00'], 480, 1260, false],
])('the usual hours of %j', (spans, start, end, isLearned) => {
  expect(learnPlanningWindow(busyAt(...spans))).toEqual({ start, end, isLearned });
});

test('free time in place of what could not be planned', () => {
  const now = DateTime.wall(2027, 1, 7, 20, 10);
  const busy = busyAt('+1 09:00-18:00');
  // The rejected lengths, 45 and 90 minutes, give 90. Today has just 20:30 to 21:00 left, and
  // 08:00 to 09:00 tomorrow is too short, so the first offer is at 18:00.
  const { rejected } = checkPlanSuggestions(planned('+1 10:00-10:45', '+1 10:00-11:30'), busy, '');
  expect(describeFallbackSlots({ input: '', now, busy, rejected }).split('\n').slice(2)).toEqual([
    '- 01-08 星期五 18:00~19:30',
    '- 01-09 星期六 08:00~09:30',
    '- 01-10 星期日 08:00~09:30',
  ]);
});
