/*
 * Checks which entry a plan gives for single days, and that it survives being written and read
 * again. One plan over 34 days, with a cycle of three kinds and four days set by hand, serves all
 * the tests. Each variation comes from copyWith or fromJson, which make a new plan, so the shared
 * one stays as it is.
 */
import { expect, test } from 'vitest';
import { ClockTime } from '../../../base/time/clock_time.ts';
import { DateTime } from '../../../base/time/date_time.ts';
import { ShiftKind } from './shift_kind.ts';
import { ShiftPlan } from './shift_plan.ts';

const early = new ShiftKind({ id: 1, name: '早班', color: 0xff3b82f6, index: 1 });
const rest = new ShiftKind({ id: 2, name: '跳过', index: 2, skip: true });
const night = new ShiftKind({
  ...{ id: 3, name: ' ', color: 0xff8b5cf6, index: 3 },
  ...{ start: new ClockTime(22, 0), end: new ClockTime(6, 0) },
});
/**
 * Without an index it gets 0, so cycleOf leaves it out and only a day set by hand can have it.
 */
const spare = new ShiftKind({ id: 4, name: '加班', color: 0xffef4444 });

/**
 * The id has to be at least 1, as syncId is 0 here: shiftOn gives no shift while both are below 1.
 * Night stands first in the list but third in the cycle, which goes by index.
 */
const plan = new ShiftPlan({
  id: 7,
  name: '我的排班',
  workList: [night, early, rest, spare],
  dateWorkMap: new Map([
    ['20240311', 4],
    ['20240312', 2],
    ['20240313', 9],
    ['20240314', 0],
  ]),
  start: DateTime.wall(2024, 2, 27),
  end: DateTime.wall(2024, 3, 31),
});

// The place in the cycle is the distance from the start modulo 3. 1 March is 3 days on, so place
// 0, early; 14 March is 16 days on, so place 1, the rest, because a stored 0 falls back to the
// cycle. The unknown id 9 does not fall back and leaves its day unassigned.
test.each([
  ['before the plan', 2, 26, 'outside 有效期外'],
  ['the first day', 2, 27, 'shift 早班'],
  ['a rest of the cycle', 2, 28, 'skip 跳过'],
  ['a kind without a name, over 29 February', 2, 29, 'shift 班次 22:00–次日06:00'],
  ['the cycle begins anew', 3, 1, 'shift 早班'],
  ['by hand: a kind outside the cycle', 3, 11, 'shift 加班 调'],
  ['by hand: a rest', 3, 12, 'skip 跳过 调'],
  ['by hand: a kind that is gone', 3, 13, 'unassigned 未设置'],
  ['no choice by hand', 3, 14, 'skip 跳过'],
  ['the last day, after the clocks have changed', 3, 31, 'shift 早班'],
  ['after the plan', 4, 1, 'outside 有效期外'],
])('%s', (_, month, day, expected) => {
  const { state, name, time, adjusted } = plan.dayEntry(DateTime.wall(2024, month, day));
  expect([state, name, time, adjusted && '调'].filter(Boolean).join(' ')).toBe(expected);
});

// With an empty cycle the remainder is NaN, which finds no kind. 30 February is read as a null
// end, so the plan covers no day at all.
test('a plan without a cycle, or without a valid date, has no shifts', () => {
  const day = DateTime.wall(2024, 3, 1);
  const idle = plan.copyWith({ workList: [spare] });
  const endless = ShiftPlan.fromJson({ ...plan.toJson(), end_month: 2, end_day: 30 });
  expect([idle.dayEntry(day).state, endless.dayEntry(day).state]).toEqual(['unassigned', 'outside']);
  expect(endless.copyWith({ name: '排班' }).toJson()).toMatchObject({
    end_year: 2024,
    end_month: 2,
    end_day: 30,
  });
  // Real dates are written over the impossible ones, so a newly chosen end replaces 30 February.
  expect(endless.copyWith({ end: day }).toJson()).toMatchObject({ end_month: 3, end_day: 1 });
});

test('reads what it writes, and what other versions wrote', () => {
  expect(ShiftPlan.fromJson(plan.toJson())).toEqual(plan);
  const written = ShiftPlan.fromJson({
    ...{ id: '7', name: '轮班', enable: 'TRUE', is_sync: 1, is_delete: 'yes' },
    work_list: '[{"id":"1","index":1.9,"skip":"1"}]',
    date_work_map: '{"2024-03-11":"1"}',
  });
  expect(written).toMatchObject({ id: 7, enable: true, isSync: true, isDelete: false });
  expect(written.workList).toEqual([new ShiftKind({ id: 1, index: 1, skip: true })]);
  expect([...written.dateWorkMap]).toEqual([['20240311', 1]]);
  expect(() => ShiftPlan.fromJson({ work_list: '[{' })).toThrow();
});

// Cloud data carries no local id, so the pulled plan has id 0 and takes its syncId from the row.
// The field team is kept because the cloud data of an empty plan has no such key.
test('comes back from the cloud as it went, with what a newer version has added', () => {
  const sent = plan.copyWith({ enable: true, unknownCloudFields: { team: 'B' } });
  const data = sent.toCloudData();
  expect(data).toMatchObject({ name: '我的排班', start_month: 2, enable: true, team: 'B' });
  expect([data.work_list, data.date_work_list]).toEqual([expect.any(String), expect.any(String)]);
  const pulled = ShiftPlan.fromCloudRow({ id: '17', data });
  expect(pulled).toEqual(sent.copyWith({ id: 0, syncId: 17, isSync: true }));
  expect(() => ShiftPlan.fromCloudRow({ id: '17', data: null })).toThrow('排班 remoteId=17');
});
