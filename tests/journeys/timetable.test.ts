import { expect, test } from 'vitest';
import { openPage, startApp } from '../harness/journey.ts';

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
  await openTimetable();
  await title('1月4日—1月10日');
  await page.keyboard.press('ArrowRight');
  await title('1月11日—1月17日');
  await page.getByRole('button', { name: '回到本周' }).click();
  await title('1月4日—1月10日');

  await page.getByRole('radio', { name: '按天' }).click();
  await page.getByRole('heading', { name: '今天 10 门课' }).waitFor();
  await page.getByRole('button', { name: /^10:55 .*物理/ }).click();
  await page.getByRole('dialog').getByText('实验楼 202').waitFor();
  // Whoever reads a lesson turns no weeks.
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('Escape');
  await title('1月4日—1月10日');

  await page.getByRole('radio', { name: '课表' }).click();
  const sunday = page.getByText(/^周日\s*\d+\/\d+$/);
  await sunday.first().waitFor();
  await page.getByRole('button', { name: '显示设置' }).click();
  await page.getByRole('switch', { name: '周六周日' }).click();
  await page.getByRole('button', { name: '完成' }).click();
  await expect.poll(() => sunday.count()).toBe(0);
  await page.getByRole('button', { name: '选择课程表' }).click();
  const spring = page.getByRole('button', { name: /春季学期/ });
  await spring.click();
  await page.getByRole('button', { name: '回到开学周' }).waitFor();

  await app.restart();
  await page.goto(app.url);
  await openTimetable();
  await spring.waitFor();
  expect(await sunday.count()).toBe(0);
});
