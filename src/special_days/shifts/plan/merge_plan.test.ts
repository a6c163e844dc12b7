import { expect, test } from 'vitest';
import { DateTime } from '../../../base/time/date_time.ts';
import { isEdited, mergePlan } from './merge_plan.ts';
import { ShiftKind } from './shift_kind.ts';
import { ShiftPlan } from './shift_plan.ts';

/** Reads a plan like "1早 2夜 3训- 5:2": 早 and 夜 take turns, 训 does not, and the 5th has 夜. */
function read(text: string): ShiftPlan {
  const words = text.split(' ');
  const [kinds, days] = [words.filter(word => !word.includes(':')), words.filter(word => word.includes(':'))];
  return new ShiftPlan({
    ...{ id: 1, start: DateTime.wall(2025, 6, 1), end: DateTime.wall(2025, 6, 30) },
    workList: kinds.map((word, at) => {
      const [, id, name, mark] = /^(\d+)([^-]+)(-?)$/.exec(word) ?? [];
      return new ShiftKind({ id: Number(id), name, index: mark ? 0 : at + 1 });
    }),
    dateWorkMap: new Map(days.map(word => [`2025060${word[0]}`, Number(word.slice(2))])),
  });
}

/** What the user sees of a plan: the kinds in their order, and the shifts of single days by name. */
function show(plan: ShiftPlan): string {
  const { workList, dateWorkMap } = plan;
  const days = [...dateWorkMap.keys()].sort();
  return [
    ...workList.map(({ name, index }) => name + (index || '-')),
    ...days.map(day => `${day.at(-1)}:${plan.dayEntry(DateTime.parse(day) ?? expect.fail()).name}`),
  ].join(' ');
}

const before = '1早 2夜 3休 5:2';

test.each([
  [
    'each adds a kind with the same number',
    '1早 2夜 3休 4培 5:2 6:4',
    '1早 2夜 3休 4加 5:2 7:4',
    '早1 夜2 休3 培4 加5 5:夜 6:培 7:加',
  ],
  // The answer to the upload got lost, and the kind was renamed meanwhile.
  ['a new kind comes back', '1早 2夜 3休 2000加班 5:2', '1早 2夜 3休 2000加 5:2', '早1 夜2 休3 加班4 5:夜'],
  [
    'a kind is renamed, another one added before it',
    '1早 2大夜 3休 5:2',
    '1早 9中 2夜 3休 5:2',
    '早1 中2 大夜3 休4 5:大夜',
  ],
  ['a kind is deleted, another one renamed', '1早 3休', '1早 2夜 3息 5:2', '早1 息2'],
  ['a kind is deleted there and given to a day here', `${before} 6:2`, '1早 3休', '早1 休2 夜- 6:夜'],
  ['a kind is deleted here and given to a day there', '1早 3休', `${before} 6:2`, '早1 休2 夜- 6:夜'],
  [
    'the order is another one, and one takes no turns any more',
    '3休 1早 2夜 5:2',
    '1早- 2夜 3休 5:2',
    '休1 早- 夜2 5:夜',
  ],
])('%s', (_, mine, theirs, expected) => {
  const merged = mergePlan({ mine: read(mine), theirs: read(theirs), previous: read(before) });
  expect(show(merged)).toBe(expected);
});

test('a plan that only left the calendar was not changed by anybody', () => {
  const plan = read(before).copyWith({ enable: true });
  const off = plan.copyWith({ enable: false, isSync: false });
  expect([isEdited(off, plan), isEdited(plan, off), isEdited(off.copyWith({ name: '新' }), plan)]).toEqual([
    false,
    true,
    true,
  ]);
});
