/*
 * Searches for events and for to-dos from the same rail button and shortcut, and checks that the
 * open tab decides what is searched. The test is one long walk: a search over the events survives
 * a change of the window's width, and one over the to-dos survives a visit to the notes. The
 * button's pressed state tells whether a search is in force on the current page.
 */
import { expect, test } from 'vitest';
import { SystemClock } from '../../src/base/time/clock.ts';
import { CalendarEvent } from '../../src/events/model/calendar_event.ts';
import { addEvents } from '../harness/add_events.ts';
import { openPage, startApp } from '../harness/journey.ts';

test('搜索 goes by the tab, and each page keeps what was typed for it', async () => {
  const app = await startApp();
  await addEvents(app.dataDir, [
    new CalendarEvent({ title: '客户拜访 Q1 Kick', start: new SystemClock().today }),
  ]);
  const page = await openPage({ app });
  await page.getByRole('button', { name: '同意并继续' }).click();
  const rail = page.getByRole('navigation', { name: '主导航' });
  await rail.waitFor();
  // What is typed before the field is there goes into it.
  await page.keyboard.press('Control+f');
  // Order and case differ from `Q1 Kick` in the title, and the event must be found all the same.
  await page.keyboard.type('kick q1');
  const result = page.getByRole('dialog').getByRole('button', { name: '客户拜访' });
  await result.waitFor();
  await page.keyboard.press('Escape');
  // The same locator serves the next search. A result still left in the page would pass for the
  // new one.
  await result.waitFor({ state: 'detached' });

  const searchButton = rail.getByRole('button', { name: '搜索' });

  await rail.getByRole('button', { name: '日程' }).click();
  await page.keyboard.press('Control+f');
  const field = page.getByRole('textbox', { name: '搜索标题、描述、地点' });
  await field.fill('拜访');
  await result.waitFor();
  // The narrow layout has a button to go back where the wide one has a button to close. The field
  // and its result must outlast the change in both directions.
  await page.setViewportSize({ width: 390, height: 844 });
  await page.getByRole('button', { name: '返回' }).waitFor();
  expect([await field.inputValue(), await result.count()]).toEqual(['拜访', 1]);
  await page.setViewportSize({ width: 1280, height: 800 });
  await page.getByRole('button', { name: '关闭' }).click();

  await rail.getByRole('button', { name: '待办' }).click();
  await searchButton.click();
  await page.getByRole('textbox', { name: '搜索待办' }).fill('牛奶');
  // With Enter the button gets the focus back, and must not be pressed by that.
  await page.keyboard.press('Enter');
  await searchButton.and(page.locator('[aria-pressed=true]')).waitFor();

  await rail.getByRole('button', { name: '便签' }).click();
  // The to-do search is still in force, but the button must not look pressed here, nor may the
  // notes' field hold its text.
  await searchButton.and(page.locator('[aria-pressed=false]')).click();
  expect(await page.getByRole('textbox', { name: '搜索全部便签' }).inputValue()).toBe('');
  await page.keyboard.press('Escape');

  await rail.getByRole('button', { name: '待办' }).click();
  await searchButton.and(page.locator('[aria-pressed=true]')).waitFor();
  await page.getByRole('button', { name: '清除' }).click();
  await searchButton.and(page.locator('[aria-pressed=false]')).waitFor();
});
