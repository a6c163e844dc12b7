/*
 * Works the timetable grid on sample screens, first by mouse and then by finger. The screens write
 * the action they were asked for into an output element, and the tests read it there instead of
 * opening real dialogs. Lessons and columns are looked for only in the part that is not inert,
 * because the neighbouring weeks may hold lessons of the same name.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { openScreen, phone } from '../harness/journey.ts';

const inSight = 'div:not([inert]) > ul[aria-label]';
const lesson = (page: Page, name: string) => page.locator(`${inSight} button[aria-label^="${name}"]`).first();

test('a mouse turns the weeks, and opens, edits or adjusts a lesson', async () => {
  const page = await openScreen('course_grid/不显示周末');
  const done = page.locator('output');
  await page.getByRole('heading', { name: '第 3 周' }).waitFor();
  await lesson(page, '程序设计').hover();
  await page.mouse.down();
  // The drag goes to the left in five steps, so that the page sees movement between press and
  // release.
  await page.mouse.move(100, 400, { steps: 5 });
  await page.mouse.up();
  await page.getByRole('heading', { name: '第 4 周' }).waitFor();
  const days = () =>
    page.locator(inSight).evaluateAll(columns => columns.map(column => column.getAttribute('aria-label')));
  // The weeks of the term begin on Sundays, which are hidden.
  await expect
    .poll(days)
    .toEqual(['9月21日 周一', '9月22日 周二', '9月23日 周三', '9月24日 周四', '9月25日 周五']);
  // The drag began on a lesson, and its release must not count as a click that opens it.
  expect(await done.innerText()).toBe('');

  await lesson(page, '大学英语').click();
  await done.getByText('查看大学英语').waitFor();
  await lesson(page, '程序设计').dblclick();
  await done.getByText('编辑程序设计').waitFor();
  await lesson(page, '大学物理').click({ button: 'right' });
  await page.getByRole('menuitem', { name: '调课 / 停课' }).click();
  await done.getByText('调整大学物理').waitFor();
  const cell = page.getByRole('button', { name: '9月24日 周四 第9节' });
  await cell.click();
  await cell.dblclick();
  await done.getByText('添加9月24日 周四 9').waitFor();
});

test('a finger opens or adjusts a lesson, opens a day, and adds a course', async () => {
  const page = await openScreen('course_grid/一周', phone);
  const done = page.locator('output');
  await lesson(page, '程序设计').tap();
  await done.getByText('查看程序设计').waitFor();
  // A long press calls the context menu.
  await lesson(page, '程序设计').dispatchEvent('contextmenu');
  await done.getByText('调整程序设计').waitFor();
  // This screen shows the third week: 17 September is seven days before the Thursday that the
  // mouse test reaches by turning.
  await page.getByRole('button', { name: '周四 9/17' }).tap();
  await done.getByText('9月17日 周四', { exact: true }).waitFor();
  await page.getByRole('button', { name: '9月17日 周四 第9节' }).tap();
  await done.getByText('添加9月17日 周四 9').waitFor();
});
