/*
 * The timetable is used in three ways: by keyboard focus alone, on a phone that may or may not be
 * able to turn its screen, and by mouse, links and settings up to a restart. The demo data gives
 * the lessons, and where a week is named the clock is set and the page reloaded first, so that the
 * 6th of January 2027 is today.
 */
import { expect, test } from 'vitest';
import { openPage, phone, startApp } from '../harness/journey.ts';

test('the lessons are one stop of Tab, and arrows lead from one to the next, also after the week was turned', async () => {
  const page = await openPage({ app: await startApp({ demo: true }), hasOwnClock: true });
  await page.clock.install({ time: '2027-01-06T10:10:00+08:00' });
  await page.reload();
  // Names are matched in part unless told otherwise, and 课程表 is also a part of 选择课程表.
  for (const name of ['同意并继续', '工具箱', '课程表', '更多操作']) {
    await page.getByRole('button', { name, exact: true }).click();
  }
  await page.keyboard.press('Escape');
  const focused = () => page.evaluate(() => document.activeElement?.getAttribute('aria-label') ?? '');
  const press = async (key: string) => {
    await page.keyboard.press(key);
    return focused();
  };
  // Closing the menu gives the focus back to its button. Tab starts from there, so this has to
  // have happened first.
  await expect.poll(focused).toBe('更多操作');
  expect(await press('Tab')).toMatch(/^语文 第1节 08:00—08:45 林若溪 /);
  expect(await press('ArrowRight')).toMatch(/^数学 第1节 /);
  // One day to the right and one period down from the first lesson. After the week is turned, the
  // focus must be at this same place, which ArrowUp proves by leading to 数学 in the first period
  // again.
  expect(await press('ArrowDown')).toMatch(/^语文 第2节 /);
  await page.keyboard.press('PageDown');
  await page.getByRole('heading', { level: 1, name: '1月11日—1月17日' }).waitFor();
  await expect.poll(focused).toMatch(/^语文 第2节 /);
  expect(await press('ArrowUp')).toMatch(/^数学 第1节 /);
  // The focus goes on to the panel beside the week.
  expect(await press('Tab')).toBe('');
});

test('a phone is turned on its side for the whole week, or its owner is asked to', async () => {
  const app = await startApp({ demo: true });
  const page = await openPage({ app, ...phone, path: '/gallery/timetable_page/课程表' });
  const toWeek = page.getByRole('button', { name: '横屏查看完整一周' });
  await toWeek.click();
  await page.getByText('请把手机横过来，查看完整一周').waitFor();
  // Where the screen could not be turned, the page must not be left in full screen.
  expect(await page.evaluate(() => document.fullscreenElement)).toBeNull();

  // Only a phone has something to turn.
  await page.evaluate(() => {
    // The orientation that is asked for goes into the title of the document, where the test can
    // read it.
    const lock = async (turn: string) => {
      document.title = turn;
    };
    Object.defineProperty(screen.orientation, 'lock', { value: lock });
  });
  await toWeek.click();
  await expect.poll(() => page.title()).toBe('landscape');
  // The replaced lock turns nothing, so width and height are swapped by hand, as a turned phone
  // would do it.
  await page.setViewportSize({ width: phone.height, height: phone.width });
  await page.getByRole('button', { name: '切换为竖屏' }).click();
  await expect.poll(() => page.title()).toBe('portrait');
});

test('the timetable opens on this week, turns its weeks, and looks the same after a restart', async () => {
  const app = await startApp({ demo: true });
  const page = await openPage({ app, hasOwnClock: true });
  await page.clock.install({ time: '2027-01-06T10:10:00+08:00' });
  await page.reload();
  await page.getByRole('button', { name: '同意并继续' }).click();
  const title = (days: string) => page.getByRole('heading', { level: 1, name: ` · ${days}` }).waitFor();
  const openTimetable = async () => {
    await page.getByRole('button', { name: '工具箱', exact: true }).click();
    await page.getByRole('button', { name: '课程表', exact: true }).click();
  };
  // The link alone leads to the timetable: once the form is closed, the current week stands there
  // although openTimetable has not been called.
  await app.openLink('cvcalendar://message?type=course&action=create');
  const form = page.getByRole('dialog', { name: '新建课程' });
  await form.waitFor();
  await page.keyboard.press('Escape');
  // The arrow turns the week only when the form no longer takes the keys, so its end is awaited.
  await form.waitFor({ state: 'hidden' });
  await title('1月4日—1月10日');
  await page.keyboard.press('ArrowRight');
  await title('1月11日—1月17日');
  await page.getByRole('button', { name: '回到本周' }).click();
  await title('1月4日—1月10日');

  await page.getByRole('radio', { name: '按天' }).click();
  await page.getByRole('heading', { name: '今天 10 门课' }).waitFor();
  // The drag begins on a lesson and yet must turn the day to the 7th. The same lesson opens its
  // details further down, when it is clicked without a move.
  await page.getByRole('button', { name: /^10:55 .*物理/ }).hover();
  await page.mouse.down();
  await page.mouse.move(300, 500, { steps: 5 });
  await page.mouse.up();
  await page.getByRole('heading', { name: '1月7日 · 周四' }).waitFor();
  await page.getByRole('button', { name: '回到今天' }).click();
  await page.getByRole('heading', { name: '今天 10 门课' }).waitFor();
  await page.getByRole('button', { name: /^10:55 .*物理/ }).click();
  await page.getByRole('dialog').getByText('实验楼 202').waitFor();
  // Whoever reads a lesson turns no weeks.
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('Escape');
  await title('1月4日—1月10日');

  await page.getByRole('radio', { name: '课表' }).click();
  // Matches the head of a Sunday column, such as 周日 1/10, and not other text that mentions the
  // day.
  const sunday = page.getByText(/^周日\s*\d+\/\d+$/);
  await sunday.first().waitFor();
  await page.getByRole('button', { name: '显示设置' }).click();
  await page.getByRole('switch', { name: '周六周日' }).click();
  await page.getByRole('button', { name: '完成' }).click();
  await expect.poll(() => sunday.count()).toBe(0);
  await page.getByRole('button', { name: '选择课程表' }).click();
  const spring = page.getByRole('button', { name: /春季学期/ });
  await spring.click();
  // This button shows that the other term is now on view, so the choice has been made before the
  // app is restarted.
  await page.getByRole('button', { name: '回到开学周' }).waitFor();

  await app.restart();
  // The address is read again after the restart and not kept from before.
  await page.goto(app.url);
  await openTimetable();
  // Both choices must have been stored: the spring term is still the chosen one, and the weekend
  // is still hidden. Waiting for the term first keeps the count below from passing on an empty
  // page.
  await spring.waitFor();
  expect(await sunday.count()).toBe(0);
});
