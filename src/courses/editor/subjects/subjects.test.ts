/*
 * Checks which school stage a subject name leads to, given the stage shown last.
 */
import { expect, test } from 'vitest';
import { stageOfSubject } from './subjects.ts';

test.each([
  ['', '', 'university'],
  ['物理', 'university', 'middle'],
  [' 早餐 ', 'high', 'high'],
  ['自习课', 'primary', 'primary'],
])('the subjects for %j after %s', (name, last, stage) => {
  expect(stageOfSubject(name, last)).toBe(stage);
});
