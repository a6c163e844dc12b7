/*
 * Works the pickers for times, dates, time zones and tags by mouse, finger and keyboard. Each test
 * opens one screen by name and reads the result as JSON from the first status element. While
 * wheels turn, `chosen` tells where they stand. Within a test every step starts from the values
 * that the last one left.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { openScreen, phone } from '../harness/journey.ts';

const answer = (page: Page) => page.getByRole('status').first();
const wheel = (page: Page, name: string) => page.getByRole('listbox', { name, exact: true });
/**
 * Joins the selected rows of all wheels in the order of the page, so hour 21 and minute 6 read '21
 * 6'.
 */
const chosen = async (page: Page) =>
  (await page.locator('[role="option"][aria-selected="true"]').allInnerTexts()).join(' ');

async function middleOf(page: Page, name: string): Promise<{ x: number; y: number }> {
  const { x = 0, y = 0, width = 0, height = 0 } = (await wheel(page, name).boundingBox()) ?? {};
  return { x: x + width / 2, y: y + height / 2 };
}

test('wheels turn by mouse and keyboard', async () => {
  const page = await openScreen('pickers/时和分');
  await wheel(page, '分').hover();
  await page.mouse.wheel(0, 120);
  await expect.poll(() => chosen(page)).toBe('21 6');

  const { x, y } = await middleOf(page, '时');
  await page.mouse.move(x, y);
  await page.mouse.down();
  // Pulling down brings earlier rows to the middle. The way of 60 pixels is two rows of 30, so 21
  // becomes 19.
  await page.mouse.move(x, y + 60, { steps: 4 });
  // The mouse is held still, so that the wheel does not run on.
  await page.waitForTimeout(200);
  await page.mouse.up();
  await expect.poll(() => chosen(page)).toBe('19 6');
  // A click 30 pixels below the middle hits the next row, and 19 becomes 20.
  await page.mouse.click(x, y + 30);
  await expect.poll(() => chosen(page)).toBe('20 6');

  // The click has left the focus on the hours, so the arrow turns 20 back to 19. Tab goes on to
  // the minutes, where the two digits make 45.
  await page.keyboard.press('ArrowUp');
  await page.keyboard.press('Tab');
  await page.keyboard.type('45');
  await page.keyboard.press('Enter');
  await expect.poll(() => answer(page).innerText()).toBe(JSON.stringify({ hour: 19, minute: 45 }));
});

test('a finger turns the wheels of a lunar date, and the other ones follow', async () => {
  const page = await openScreen('pickers/公历与农历', phone);
  await expect.poll(() => chosen(page)).toBe('2025年 闰六月 廿九 周五');
  const { x, y } = await middleOf(page, '年');
  const finger = await page.context().newCDPSession(page);
  // The end of a touch is sent without places, since no finger is left on the screen then.
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...places: number[]) =>
    finger.send('Input.dispatchTouchEvent', { type, touchPoints: places.map(top => ({ x, y: top })) });
  await touch('touchStart', y);
  // The finger goes up 35 pixels in all, which is enough for one year. It then rests, so that the
  // wheel does not run on after it is lifted.
  for (const way of [15, 25, 35]) await touch('touchMove', y - way);
  await page.waitForTimeout(200);
  await touch('touchEnd');
  // 2026 has no 闰六月.
  await expect.poll(() => chosen(page)).toBe('2026年 六月 廿九 周二');

  await page.getByRole('radio', { name: '公历' }).check({ force: true });
  // It is the same day in the other calendar: 六月 廿九 of 2026 is 11 August, a Tuesday.
  await expect.poll(() => chosen(page)).toBe('2026年 8月 11日 周二');
  await page.getByRole('button', { name: '确定' }).click();
  await expect.poll(() => answer(page).innerText()).toContain('"year":2026,"month":8,"day":11');
});

// The digits are shared out by what can be an hour. 9 cannot begin a two-digit hour, so 930 is
// 9:30. 21 is an hour, so 2105 is 21:05. 24 is none, so 245 is 2:45.
test.each([
  ['930', { hour: 9, minute: 30 }],
  ['2105', { hour: 21, minute: 5 }],
  ['245', { hour: 2, minute: 45 }],
])('%s is typed without a look at the fields', async (keys, time) => {
  const page = await openScreen('pickers/时间');
  // Typing must wait until the hours have the focus, or the first digits would be lost.
  await expect.poll(() => page.evaluate(() => document.activeElement?.ariaLabel)).toBe('小时');
  await page.keyboard.type(keys);
  await page.keyboard.press('Enter');
  await expect.poll(() => answer(page).innerText()).toBe(JSON.stringify(time));
});

test('a press on the hours leaves no digit of the old ones', async () => {
  const page = await openScreen('pickers/时间');
  await page.getByRole('spinbutton', { name: '小时' }).click();
  // After the press the digits replace the old hour as a whole: 08 goes to the hours and 15 on to
  // the minutes.
  await page.keyboard.type('0815');
  await page.keyboard.press('Enter');
  await expect.poll(() => answer(page).innerText()).toBe(JSON.stringify({ hour: 8, minute: 15 }));
});

test('a time zone is found and taken by keyboard', async () => {
  const page = await openScreen('pickers/时区');
  await page.getByRole('combobox').fill('utc+9');
  // The list has to be narrowed down before the arrow key is pressed, or the key would choose from
  // the old one.
  await expect.poll(() => page.getByRole('option').first().innerText()).toContain('东京');
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  await expect.poll(() => answer(page).innerText()).toBe('"Asia/Tokyo"');
});

test('tags are created and deleted while others are chosen', async () => {
  const page = await openScreen('tags/多个标签');
  const picker = page.getByRole('dialog');
  // Shift+F10 opens the context menu from the keyboard, without choosing the tag.
  await picker.getByRole('button', { name: '标签 出差' }).press('Shift+F10');
  await page.getByRole('menuitem', { name: '删除' }).click();
  await page.getByRole('button', { name: '确定（已选 1）' }).waitFor();

  await page.getByRole('textbox').fill('旅行');
  await page.getByRole('button', { name: '创建「旅行」' }).click();
  // The new tag is part of the answer as soon as it is created, beside the one that was chosen
  // before.
  await expect.poll(() => answer(page).innerText()).toBe('["1","旅行"]');
});

test('with few tags a new name is in sight all the same', async () => {
  const page = await openScreen('todo_form/新建');
  await page.getByRole('button', { name: '标签' }).click();
  const picker = page.getByRole('dialog', { name: '选择标签' });
  await picker.getByRole('textbox').fill('旅行');
  const list = picker.getByRole('button', { name: '创建「旅行」' }).locator('..');
  // A difference of 0 means that the list has nothing to scroll, so the button for the new name is
  // not hidden below its edge.
  expect(await list.evaluate(({ scrollHeight, clientHeight }) => scrollHeight - clientHeight)).toBe(0);
});
