/*
 * Takes one calendar page through a whole visit: reading items, showing a single calendar,
 * switching views, shrinking to a phone and stepping back. It runs on the real date, so names and
 * cells are derived from the current month. The steps depend on each other, since the filter and
 * the chosen day carry over from the wide window to the narrow one.
 */
import { expect, test } from 'vitest';
import { SystemClock } from '../../src/base/time/clock.ts';
import { CalendarEvent } from '../../src/events/model/calendar_event.ts';
import { addEvents } from '../harness/add_events.ts';
import { openPage, phone, startApp } from '../harness/journey.ts';

/**
 * The 15th exists in every month, so the test can run on any date.
 */
const day = new SystemClock().today.with({ day: 15 });
const nameOf = ({ month, day }: { month: number; day: number }) => `${month}月${day}日`;

test('reads what is on a day and in an item, in one calendar or all, and stays there on a phone', async () => {
  const app = await startApp();
  const work = Array.from({ length: 9 }, (_, index) => ({ title: `会议 ${index}`, categoryId: 'work' }));
  const items = [...work, { title: '聚餐', categoryId: 'family' }];
  await addEvents(
    app.dataDir,
    items.map(({ title, categoryId }, index) => {
      // Ten items start from 8:00 to 17:00, the last at 8 + 9, so all of them stay on the same
      // day. They are too many for its cell, which leads to the entry with 还有.
      const start = day.with({ hour: 8 + index });
      return new CalendarEvent({ title, start, categoryId: `default_category_${categoryId}` });
    }),
  );
  const page = await openPage({ app });
  await page.getByRole('button', { name: '同意并继续' }).click();
  const shownDay = page.getByRole('region', { name: '当天日程' });
  const chosen = page.getByRole('gridcell', { selected: true });
  const bar = (title: string) => page.getByRole('listitem', { name: `${title}，${nameOf(day)}` });

  // An item is read without choosing its day.
  const before = await chosen.getAttribute('aria-label');
  await bar('会议 0').click();
  await shownDay.getByRole('article', { name: '会议 0' }).waitFor();
  expect(await chosen.getAttribute('aria-label')).toBe(before);
  // Pressed twice, the list opens once.
  await page.getByRole('listitem', { name: `${nameOf(day)}还有` }).dblclick();
  // A list opened twice would count 20 entries across the dialogs.
  await expect.poll(() => page.getByRole('dialog').getByRole('listitem').count()).toBe(10);
  await page.getByRole('dialog').getByRole('button').first().press('Escape');

  const sidebar = page.getByRole('complementary', { name: '日历侧栏' });
  await sidebar.getByRole('button', { name: '我的日历' }).click();
  await sidebar.getByRole('listitem').filter({ hasText: '家庭' }).getByRole('button').click();
  await page.getByText('仅显示此日历').click();
  await page.getByText('仅显示: 家庭').waitFor();
  expect(await bar('会议 0').count()).toBe(0);
  // The click goes near the corner of the cell, to choose the day and not an item in it.
  await page.locator(`[data-day="${day.epochDay}"]`).click({ position: { x: 9, y: 9 } });
  await expect
    .poll(() => shownDay.getByRole('listitem').allInnerTexts())
    .toEqual([expect.stringMatching('聚餐')]);

  const week = page.getByRole('radio', { name: '周', exact: true });
  // The switch between the views must not move under the pointer when it is used, so its box is
  // compared before and after.
  const placeInMonth = await week.boundingBox();
  await week.click();
  expect(await week.boundingBox()).toEqual(placeInMonth);
  await page.getByRole('radio', { name: '月', exact: true }).click();

  await page.setViewportSize(phone);
  await shownDay.getByText('聚餐').waitFor();
  await page.getByRole('button', { name: '菜单' }).click();
  const calendars = page.getByRole('dialog', { name: '日历' });
  await calendars.waitFor();
  // Turning the phone on its side must close the drawer, and turning it back must leave the page
  // usable.
  await page.setViewportSize({ width: phone.height, height: phone.width });
  await calendars.waitFor({ state: 'detached' });
  await page.setViewportSize(phone);
  // Lifts the restriction to 家庭, without which 会议 0 could not be found in the list further down.
  await page.getByRole('button', { name: '清除' }).click();
  // No week lies under the list, also on a small phone.
  await page.setViewportSize({ width: 360, height: 720 });
  // Relies on day 0 of the next month being carried back to the last day of this one: from 15
  // April, month 5 and day 0 give 30 April.
  const lastDate = day.with({ month: day.month + 1, day: 0 });
  const lastDay = page
    .getByRole('main')
    .getByRole('gridcell')
    .and(page.locator(`[data-day="${lastDate.epochDay}"]`));
  const endOfMonth = async () => {
    const [cell, list] = [await lastDay.boundingBox(), await shownDay.boundingBox()];
    // How far the last day reaches below the top edge of the list. A missing cell counts as
    // Infinity and cannot pass, and up to one pixel is allowed for rounding.
    return (cell?.y ?? Infinity) + (cell?.height ?? 0) - (list?.y ?? 0);
  };
  await expect.poll(endOfMonth).toBeLessThanOrEqual(1);
  await page.setViewportSize(phone);
  await shownDay.getByText('会议 0').click();
  await page.getByRole('dialog').getByText('会议 0').waitFor();

  // One step back closes the item, the next one would leave the app.
  await page.goBack();
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await page.goBack();
  await page.getByText('再按一次退出').waitFor();
  // The chosen day is still the 15th, so going back has not started the page anew.
  expect(await chosen.getAttribute('data-day')).toBe(String(day.epochDay));
  await page.getByRole('navigation').getByRole('button', { name: '日程' }).click();
  // Pressing the tab that is already open leads back to today.
  expect(await chosen.getAttribute('aria-current')).toBe('date');
});
