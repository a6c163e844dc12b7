/*
 * Checks how course records are read from JSON, refused and written back, and which values a term
 * and a course derive from their fields. The tables send JSON through readCourseEntity, which
 * checks the schema version, picks a class by entity_type and lets that class fill in or correct
 * the fields. The last two tests build a Timetable or a Course directly instead.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { findZone } from '../../calendar_core/time/zone_database.ts';
import { Course } from './course.ts';
import { readCourseEntity } from './course_entity.ts';
import { Timetable } from './timetable.ts';

const day = { term_start: '2025-09-03' };
const term = { entity_type: 'timetable', ...day };
const exception = { entity_type: 'exception', original_date: '2025-09-15T08:00:00.000' };

// Just the named fields are compared, so a row can show one rule by itself. Numbers out of range
// are corrected, not refused: total_weeks 99 becomes 60 and 0 becomes 1, and that single week from
// 3 September ends on the 9th. An action that is not known, such as 'skip', becomes 'cancel'.
test.each([
  [{ entity_type: 'course' }, { colorArgb: 'FF4C8EE8', remindersMinutesBefore: [], skipHolidays: false }],
  [
    { entity_type: 'course', schema_version: '1', name: 8, skip_holidays: 'TRUE' },
    { name: '8', skipHolidays: true },
  ],
  [
    { entity_type: 'course', meetings: [{ weekday: '3' }, 'x'] },
    { meetings: [{ weekday: 3, startPeriod: 1 }] },
  ],
  [term, { reminderMinutesBefore: -2, periods: [], timezone: 'Asia/Shanghai', enabled: true }],
  [
    { ...term, total_weeks: 99, week_start: 9, term_end: '2031-01-01' },
    { totalWeeks: 60, weekStart: 1 },
  ],
  [
    { ...term, total_weeks: 0 },
    { totalWeeks: 1, termEnd: DateTime.wall(2025, 9, 9) },
  ],
  [
    { ...exception, action: 'skip' },
    { action: 'cancel', originalDate: DateTime.wall(2025, 9, 15), keepReminders: true },
  ],
  [
    { ...exception, target_start_period: '3' },
    { targetStartPeriod: 3, targetEndPeriod: null, targetDate: null },
  ],
])('reads %j', (json, expected) => {
  expect(readCourseEntity(json)).toMatchObject(expected);
});

// The version is checked before the type: a term of version 2 fails as too new, while {} counts as
// version 1 and fails for its missing type. A reminder written as the text '15' is refused,
// although weekday '3' is read as a number above.
test.each([
  [{ ...term, schema_version: 2 }, '课程数据版本 2 高于当前支持版本，请升级Corvel日历'],
  [{ ...term, schema_version: 0 }, '无效课程数据版本'],
  [{}, '未知课程实体类型'],
  [{ ...term, reminder_minutes_before: 10_081 }, '无效的学期提醒设置'],
  [{ ...term, reminder_minutes_before: '15' }, '无效的学期提醒设置'],
  [{ ...term, term_start: '九月' }, '无效的日期：term_start'],
  [{ ...term, periods: {} }, 'A list was expected'],
])('refuses %j', (json, message) => {
  expect(() => readCourseEntity(json)).toThrow(message);
});

test('writes what it reads', () => {
  const meeting = {
    uuid: 'r',
    weekday: 2,
    start_period: 1,
    end_period: 2,
    week_mask: '101',
    location: 'A305',
  };
  // Keys stand in the order in which toJson writes them. Strings are compared, so a field in
  // another place makes the test fail.
  const texts = [
    {
      ...{
        schema_version: 1,
        entity_type: 'timetable',
        uuid: 't',
        name: '秋季',
        ...day,
        term_end: '2026-01-06',
      },
      ...{ total_weeks: 18, week_start: 7, timezone: 'system', enabled: false, show_in_calendar: false },
      ...{ reminder_minutes_before: 0, periods: [{ index: 1, name: '早读', start: '', end: '' }] },
    },
    {
      ...{
        schema_version: 1,
        entity_type: 'course',
        uuid: 'c',
        timetable_uuid: 't',
        name: '数学',
        teacher: '林老师',
      },
      ...{ default_location: 'A3', color_argb: 'FF5F6FAE', reminders_minutes_before: [0, 15], notes: '带尺' },
      ...{ enabled: false, skip_holidays: true, meetings: [meeting] },
    },
    {
      ...{ schema_version: 1, entity_type: 'exception', uuid: 'e', timetable_uuid: 't', course_uuid: 'c' },
      ...{ meeting_uuid: 'r', original_date: '2025-09-16', action: 'override', target_date: '2025-09-18' },
      ...{
        target_start_period: 3,
        target_end_period: 4,
        target_location: 'B2',
        reason: '出差',
        keep_reminders: false,
      },
    },
  ].map(json => JSON.stringify(json));
  expect(texts.map(text => JSON.stringify(readCourseEntity(JSON.parse(text)).toJson()))).toEqual(texts);
});

test('a term begins within its first week, and lives by its own clocks', () => {
  const wednesday = new Timetable({
    uuid: 't',
    termStart: DateTime.wall(2025, 9, 3),
    timezone: 'America/New_York',
  });
  // 3 September 2025 is a Wednesday, so week 1 runs from Monday the 1st to Sunday the 7th. Day -1
  // is 30 August, which lies in week 0.
  const weeks = [2, 3, 7, 8, -1].map(dayOfMonth =>
    wednesday.weekNumberOf(DateTime.wall(2025, 9, dayOfMonth)),
  );
  expect(weeks).toEqual([1, 1, 1, 2, 0]);
  expect(wednesday.copyWith({ weekStart: 7 }).firstWeekStart).toEqual(DateTime.wall(2025, 8, 31));
  expect(wednesday.zone).toBe(findZone('America/New_York'));
});

test.each([
  ['FF4C8EE8', 0xff4c8ee8],
  ['#ff102030', 0xff102030],
  ['blue', 0xff4c8ee8],
])('the colour %s', (colorArgb, color) => {
  expect(new Course({ uuid: 'c', colorArgb }).colorValue).toBe(color);
});
