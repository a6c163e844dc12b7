/*
 * Pins down the stored form of settings, periods and days. Valid records go through toJson, JSON
 * text and CycleEntity.validate and must come back equal; then single fields are spoiled to see
 * which refusal they meet. The remaining tests cover deletion marks, the two scales for flow and
 * pain, and the device's own reminder state, which is corrected where a record would be refused.
 */
import { expect, test } from 'vitest';
import type { JsonObject } from '../../base/text/json_object.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { CycleDayDetails } from './cycle_day_details.ts';
import { CycleDayRecord } from './cycle_day_record.ts';
import { CycleEntity } from './cycle_entity.ts';
import { CyclePeriod } from './cycle_period.ts';
import { CycleReminderState } from './cycle_reminder_state.ts';
import { CycleSettings } from './cycle_settings.ts';

/**
 * A leap day, so that the same date in 2023 can serve as one that does not exist.
 */
const date = DateTime.wall(2024, 2, 29);
const uuid = '9b2f6c1e-0d4a-4f7b-8c3d-5e6f7a8b9c0d';
const settings = new CycleSettings({ reminderRuleId: uuid, reminderTimezone: 'Asia/Shanghai' });
const period = new CyclePeriod({ uuid, start: date });
const details = new CycleDayDetails({ flowLevel: 5, temperature: 36.5, menstruating: false });
const day = new CycleDayRecord({ date, flow: 3, symptoms: ['headache'], notes: '早睡', details });

test('records are read as they were written', () => {
  // The period that ends on its first day belongs here: only an end before the start is refused.
  for (const record of [settings, new CycleSettings(), period, period.copyWith({ end: date }), day]) {
    expect(CycleEntity.validate(JSON.parse(JSON.stringify(record.toJson())), false)).toEqual(record);
  }
  // An open period still writes end_date, as null, because reading refuses a period without that
  // key.
  expect(period.toJson()).toMatchObject({ schema_version: 1, entity_type: 'period', end_date: null });
  expect(day.toJson()).toMatchObject({ uuid: '2024-02-29', date: '2024-02-29' });
  expect(new CycleSettings().toJson()).not.toHaveProperty('reminder_days');
});

// Each row lays one change over a valid record. The first also spoils the date, which shows that
// the version is checked before anything else is read.
test.each<[string, { toJson(): JsonObject }, JsonObject]>([
  ['资料版本较新，请升级Corvel日历', day, { schema_version: 2, date: '?' }],
  ['备注最多 2000 字', day, { notes: '𠮷'.repeat(2001) }],
  ['周期设置无效', settings, { cycle_length: 14 }],
  ['周期设置无效', settings, { period_length: 31 }],
  ['周期提醒设置无效', settings, { reminder_rule_id: '' }],
  ['经期结束日期字段缺失', { toJson: () => ({ ...period.toJson(), end_date: undefined }) }, {}],
  ['经期身份无效', period, { uuid: '7' }],
  ['经期日期无效', period, { end_date: '2024-02-28' }],
  ['日期无效', period, { start_date: '2023-02-29' }],
  ['日期无效', period, { start_date: '1899-12-31' }],
  ['日期格式无效', period, { start_date: '2024-02-29T00:00' }],
  ['每日记录无效', day, { uuid: '2024-03-01' }],
  ['每日记录无效', day, { symptoms: ['headache', 'headache'] }],
  ['每日记录无效', day, { symptoms: ['头痛'] }],
  ['每日记录字段缺失或无效', day, { flow: '3' }],
  ['当天经期状态无效', day, { details: { menstruating: 1 } }],
  ['请检查体温或体重数值', day, { details: { temperature: 365 } }],
  ['周期资料类型无效', day, { entity_type: 'mood' }],
])('%s', (message, record, change) => {
  // The way through text drops keys that are undefined, which is how the row with end_date loses
  // the field altogether.
  const json: JsonObject = JSON.parse(JSON.stringify({ ...record.toJson(), ...change }));
  // An Error compares the whole message, where a plain string would be content with a part of it.
  expect(() => CycleEntity.validate(json, false)).toThrow(new Error(message));
});

test('what is left of a deleted record only names it', () => {
  const mark = { schema_version: 1, entity_type: 'period', uuid };
  expect(() => CycleEntity.validate(mark, true)).not.toThrow();
  expect(() => CycleEntity.validate({ ...mark, uuid: '7' }, true)).toThrow('周期删除标记无效');
  // A deleted day is named by its date, so a month of 13 fails in the date parser, with its
  // message instead of the one for deletion marks.
  expect(() => CycleEntity.validate({ ...mark, entity_type: 'day', uuid: '2024-13-01' }, true)).toThrow(
    '日期无效',
  );
});

test('earlier versions knew fewer levels, and a level of 0 says nothing', () => {
  const older = new CycleDayRecord({ date, flow: 4, pain: 1 });
  expect(older.summaryItems.map(({ text }) => text)).toEqual(['经量：点滴', '疼痛：轻度']);
  const feelings = { flowLevel: 5, painLevel: 0, symptoms: [], notes: ' ' };
  // Level 5 is kept in the details and stored as 3 on the rougher scale. A painLevel of 0 becomes
  // null in the details, so pain has to go to 0 as well, or the old 1 would show again.
  expect(older.withFeelings(feelings)).toMatchObject({ flow: 3, flowLevel: 5, pain: 0, painLevel: 0 });
  const unsaid = new CycleDayDetails({ flowLevel: 0, painLevel: 0 });
  expect(new CycleDayRecord({ date, details: unsaid })).toMatchObject({ isEmpty: true });
});

test('what this device has set stays within what can be set', () => {
  // A lead of 12 is cut to 7 and -5 minutes are raised to 0, while a show of 1 is not taken for
  // true.
  expect(CycleReminderState.fromJson({ lead: 12, reminder_minutes: -5, show: 1 })).toMatchObject({
    ...{ lead: 7, reminderMinutes: 0, show: false },
  });
});
