import { expect, test } from 'vitest';
import { DateTime } from '../../../base/time/date_time.ts';
import { resolveCardPlan, sampleShiftPlan } from './card_plan.ts';

const sample = sampleShiftPlan(DateTime.wall(2027, 2, 20));
const [shown, other, third] = [sample, sample.copyWith({ id: 3, enable: false }), sample.copyWith({ id: 0 })];

test.each([
  ['the one on the calendar', [other, shown], {}, shown],
  ['without one there, the first', [other], {}, other],
  ['the chosen one', [shown, other, third], { 'plan:local': 0 }, third],
  ['a chosen one that is gone', [shown], { 'plan:local': 7 }, null],
  ['no choice that can be read', [shown, other], { 'plan:local': '3' }, shown],
  ['the choice of another account', [shown, other], { 'plan:42': 3 }, shown],
  ['none', [], {}, null],
])('%s', (_, plans, options, plan) => {
  expect(resolveCardPlan(plans, options, 'plan:local')).toBe(plan);
});

test('the example has a day chosen by hand', () => {
  const entries = [13, 14, 15].map(day => sample.dayEntry(DateTime.wall(2027, 2, day)));
  expect(entries.map(({ name, adjusted }) => [name, adjusted])).toEqual([
    ['白班', false],
    ['夜班', false],
    ['白班', true],
  ]);
});
