/*
 * Goes from an empty timetable to a term, a course typed mostly by keyboard, and a room added
 * later. Then a changed name is given up, and a lesson is adjusted in a low window. Lessons are
 * found by their full label, so each search also checks what was saved before it.
 */
import { expect, test } from 'vitest';
import { openPage, phone, startApp } from '../harness/journey.ts';

test('from an empty timetable to a course in another room, and a change that is given up', async () => {
  const page = await openPage({ app: await startApp(), hasOwnClock: true });
  // The page is loaded again under this clock. The day is a Wednesday, which is why the new course
  // is announced for 周三.
  await page.clock.install({ time: '2027-03-03T09:00:00' });
  await page.reload();
  const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
  // The pattern is anchored at its end: without a place it matches only a lesson that has no room
  // yet.
  const lesson = (place = '') => button(new RegExp(`^书法 第1节 08:00—08:45 王老师${place}$`)).first();
  const field = (name: string) => page.getByRole('textbox', { name });
  const { keyboard } = page;
  await button('同意并继续').click();
  await button('工具箱').click();
  await button('课程表').click();
  await button(/^手动创建学期/).click();
  await field('学期名称').fill('春季学期');
  await keyboard.press('Control+Enter');

  await button('回到本周').waitFor();
  await keyboard.press('Control+N');
  await field('课程名称').fill('书法');
  await keyboard.press('Enter');
  await keyboard.type('王老师');
  await keyboard.press('Control+Enter');
  await page.getByText('已创建“书法” · 周三 08:00').waitFor();
  await lesson().dblclick();
  await field('默认教室 / 地点（可选）').fill('美术楼 305');
  await button('保存').click();
  await lesson(' 美术楼 305').dblclick();

  await field('课程名称').fill('篆刻');
  const desktop = page.viewportSize() ?? expect.fail();
  await page.setViewportSize(phone);
  await page.setViewportSize(desktop);
  // Once the field is back beyond x = 100, the click at x = 20 falls to the left of it.
  await expect.poll(async () => (await field('课程名称').boundingBox())?.x).toBeGreaterThan(100);
  await page.mouse.click(20, 400);
  await button('继续编辑').click();
  expect(await field('课程名称').inputValue()).toBe('篆刻');
  await keyboard.press('Escape');
  await button('放弃').click();
  await expect.poll(() => page.getByRole('dialog').count()).toBe(0);

  // The button that saves is in sight also where there is little room.
  const height = 480;
  await page.setViewportSize({ ...desktop, height });
  await lesson(' 美术楼 305').click();
  await page.clock.runFor(300);
  await button('调课 / 停课').click();
  // The top of the button must be above 480 - 50 = 430, which leaves 50 pixels for it.
  await expect.poll(async () => (await button('确认').boundingBox())?.y).toBeLessThan(height - 50);
  await button('确认').click();
  await expect.poll(() => page.getByRole('dialog').count()).toBe(0);
});
