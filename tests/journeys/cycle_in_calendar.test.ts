/*
 * Records a period on 6 January and follows its forecast into February in the main calendar. The
 * bar there offers its own menu, opens the day under the pointer, and disappears when the only
 * period is deleted.
 */
import { expect, test } from 'vitest';
import { openPage, startApp } from '../harness/journey.ts';

test('what is expected stands in the calendar, leads to its day, and goes with the last period', async () => {
  const app = await startApp();
  const page = await openPage({ app, hasOwnClock: true });
  await page.clock.install({ time: '2027-01-06T10:00:00' });
  await page.goto(app.url);
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  await button('同意并继续').click();
  await button('工具箱').click();
  await button('生理周期').click();
  await page.getByRole('radio', { name: '是' }).locator('..').click();
  await button('周期设置').click();
  await page.getByRole('switch', { name: '显示在主日历' }).click();
  for (const name of ['周期设置', '生理周期']) {
    await page.getByRole('dialog', { name }).getByRole('button', { name: '关闭' }).click();
  }

  await button('下个月').last().click();
  const bar = page.getByRole('listitem', { name: /预计经期/ }).first();
  const { width = 0 } = (await bar.boundingBox()) ?? {};
  // Five pixels from the right edge is the last day of the bar, not the first. With 28 days to the
  // next start and five days of length, that is 3 + 4 = 7 February.
  await bar.click({ button: 'right', position: { x: width - 5, y: 5 } });
  await expect.poll(() => page.getByRole('menuitem').allTextContents()).toEqual(['查看生理周期']);
  await page.keyboard.press('Escape');
  await bar.click({ position: { x: width - 5, y: 5 } });
  await page.getByRole('dialog').getByText('2027年2月7日').waitFor();

  await button('记录与统计').click();
  await button('经期记录').click();
  await button('删除这次经期').click();
  await button('删除').click();
  await page.getByText('共 0 次经期').waitFor();
  await expect.poll(() => bar.count()).toBe(0);
});
