/*
 * Checks what becomes of a typed milestone, either the new list or the message shown instead, and
 * whether an anniversary can be saved with its milestones. The table reads both outcomes as one
 * text, so a row needs only one expected value.
 */
import { expect, test } from 'vitest';
import { AnniversaryMilestones, milestoneDays } from './anniversary_milestones.ts';
import { type MilestoneInput, milestonesError, submitMilestone } from './milestone_input.ts';

const milestones = new AnniversaryMilestones({
  enabled: true,
  nodes: [milestoneDays(100, '百日'), milestoneDays(520, '')],
});
const full = new AnniversaryMilestones({
  nodes: Array.from({ length: 32 }, (_, index) => milestoneDays(index + 1, '')),
});

// Labels come out ordered by days, wherever the new node was added. Each emoji takes two UTF-16
// units, so 12 of 15 left means that whole characters are counted. Changing 100 to 520 fails
// because 520 belongs to another node.
test.each<[string, AnniversaryMilestones, MilestoneInput, string]>([
  ['a new one', milestones, { days: '365', name: ' 一\n\n年 ', editedDays: null }, '百日 一 年 520天'],
  ['without a name', milestones, { days: '30', name: ' \r\n ', editedDays: null }, '30天 百日 520天'],
  ['another name', milestones, { days: '100', name: '新婚百日', editedDays: 100 }, '新婚百日 520天'],
  [
    'a long name',
    milestones,
    { days: '999', name: '😀'.repeat(15), editedDays: 100 },
    `520天 ${'😀'.repeat(12)}`,
  ],
  ['no days', milestones, { days: '', name: '一年', editedDays: null }, '请输入 1–36500 之间的天数'],
  ['too many days', milestones, { days: '36501', name: '', editedDays: null }, '请输入 1–36500 之间的天数'],
  ['taken days', milestones, { days: '520', name: '', editedDays: 100 }, '该天数已添加'],
  ['one too many', full, { days: '33', name: '', editedDays: null }, '最多可设置 32 个纪念日期'],
])('%s', (_, before, input, expected) => {
  const result = submitMilestone(before, input);
  const text = 'error' in result ? result.error : result.milestones.nodes.map(node => node.label).join(' ');
  expect(text).toBe(expected);
});

test('a full list can still be changed', () => {
  // The edited node gives up its place, so 31 others and the new one make 32 again.
  expect(submitMilestone(full, { days: '33', name: '', editedDays: 32 })).not.toHaveProperty('error');
});

test('only milestones that fall into the calendar can be saved', () => {
  const firstDay = { year: 2100, month: 6, day: 1, isLunar: false, isLeapMonth: false };
  expect(milestonesError(milestones, { ...firstDay, year: 2025 })).toBeNull();
  // 520 days from 1 June 2100 end in November 2101, and one milestone without a date is enough to
  // refuse.
  expect(milestonesError(milestones, firstDay)).toBe('纪念日期超出支持范围，请调整起始日或天数');
  expect(milestonesError(milestones.copyWith({ nodes: [] }), firstDay)).toBe(
    '请添加至少一个纪念日期，或关闭天数纪念',
  );
  // Switched off, the same first day passes, since neither nodes nor dates are looked at.
  expect(milestonesError(milestones.copyWith({ enabled: false }), firstDay)).toBeNull();
});
