/*
 * Clears doubled events for a week and then settles two clashes, on a page whose clock stands at
 * ten on a Wednesday morning. Two daily series that differ in their category supply the
 * duplicates, two overlapping pairs the clashes. The steps build on each other: each count and
 * heading expected later depends on what was deleted or ignored before.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../src/base/time/date_time.ts';
import { RecurrenceRule } from '../../src/calendar_core/recurrence/recurrence_rule.ts';
import { CalendarEvent } from '../../src/events/model/calendar_event.ts';
import { addEvents } from '../harness/add_events.ts';
import { openPage, startApp } from '../harness/journey.ts';

const at = (hour: number, minute = 0) => DateTime.wall(2027, 1, 6, hour, minute);
/**
 * Two days before the Wednesday is the Monday, so both series fill that week from its first day.
 * Seven days with two equal meetings leave one to delete on each day, which makes the 7 below.
 */
const meetings = ['default_category_work', 'default_category_personal'].map(
  categoryId =>
    new CalendarEvent({
      ...{ title: '晨会', categoryId, start: at(9).addDays(-2), end: at(9, 30).addDays(-2) },
      recurrence: new RecurrenceRule({ frequency: 'daily' }),
    }),
);
/**
 * Each pair overlaps by half an hour, and the pairs lie hours apart, so there are two clashes and
 * not one chain of four.
 */
const clashes = [
  ['甲', at(14), at(15)] as const,
  ['乙', at(14, 30), at(15, 30)] as const,
  ['丙', at(20), at(21)] as const,
  ['丁', at(20, 30), at(21, 30)] as const,
].map(([title, start, end]) => new CalendarEvent({ title, start, end }));

test('what was entered twice is cleared for a week, and what clashes is ignored or changed', async () => {
  const app = await startApp();
  await addEvents(app.dataDir, [...meetings, ...clashes]);
  const page = await openPage({ app, hasOwnClock: true });
  await page.clock.install({ time: new Date('2027-01-06T10:00:00') });
  await page.reload();
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  await button('同意并继续').click();
  await button('日程检查').click();

  await button('本周').click();
  await page.getByText('已选择 7 条').waitFor();
  await button('删除选中项').click();
  await button('删除选中的实例').click();
  await page.getByText('已删除 7 个重复日程').waitFor();
  await page.getByText('没有发现重复日程').waitFor();

  await page.getByRole('tab', { name: '时间冲突 2' }).click();
  // The first clash is ignored, and the second ends when 丙 is deleted. Nothing is left to show
  // until the ignored one is restored. Its heading runs from the earlier start to the later end:
  // 14:00 from 甲, 15:30 from 乙.
  await button('本次忽略').first().click();
  await page.getByRole('button', { name: '丙' }).click();
  await button('删除').click();
  await page.getByRole('alertdialog').getByRole('button', { name: '删除' }).click();
  await page.getByText('本次检查已忽略所有冲突').waitFor();
  await button('恢复显示').click();
  expect(await page.getByRole('heading', { level: 3 }).allInnerTexts()).toEqual(['今天 14:00–15:30']);
});
