import { expect, test } from 'vitest';
import { describeWeekPattern } from './describe_week_pattern.ts';

test.each([
  ['1111111111111111', '每周'],
  ['1010', '单周'],
  ['0101', '双周'],
  // An odd week, but not all odd ones.
  ['0010', '3周'],
  ['11011', '1、2、4、5周'],
  ['0000', '未设置周次'],
  ['', '未设置周次'],
])('%s is called %s', (mask, text) => {
  expect(describeWeekPattern(mask)).toBe(text);
});
