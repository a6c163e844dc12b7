/*
 * A first visit on a phone is led through five tips by taps, after which the create dialog must
 * open with no tip beside it. The same page is then pulled down with raw touch events to check its
 * refresh.
 */
import { expect, test } from 'vitest';
import { openPage, phone, startApp } from '../harness/journey.ts';

test('a new user on a phone is shown one control after the other, and never again', async () => {
  const app = await startApp({ showsTips: true });
  const page = await openPage({ app, ...phone });
  await page.getByRole('button', { name: '同意并继续' }).tap();
  const tip = page.getByRole('dialog');
  for (const title of ['快速回到今天', '拖动展开 / 收缩日历', '快速新建', '自定义导航栏', 'AI 智能助手']) {
    await tip.getByRole('heading', { name: title }).waitFor();
    // Somebody who has seen the tip taps anywhere.
    await page.waitForTimeout(600);
    await page.touchscreen.tap(200, 300);
  }
  await tip.waitFor({ state: 'hidden' });
  await page.getByRole('button', { name: '新建', exact: true }).tap();
  await page.getByRole('dialog', { name: '新建' }).waitFor();
  // The locator fits any dialog, so a count of one means that only the create dialog is open.
  expect(await tip.count()).toBe(1);
  await page.keyboard.press('Escape');

  // Pulled down at its top, a page asks for what is new, and the app is not loaded anew.
  await page.getByRole('button', { name: '待办' }).tap();
  // A mark on the window is lost when the document loads again, so finding it at the end proves
  // that the page stayed.
  await page.evaluate(() => Reflect.set(window, 'isSame', true));
  const client = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', y?: number) =>
    client.send('Input.dispatchTouchEvent', { type, touchPoints: y === undefined ? [] : [{ x: 200, y }] });
  // The finger goes down 180 pixels in steps, and the progress bar must appear before it is
  // lifted.
  await touch('touchStart', 300);
  for (const y of [320, 360, 420, 480]) await touch('touchMove', y);
  await page.getByRole('progressbar', { name: '刷新' }).waitFor();
  await touch('touchEnd');
  await page.getByRole('progressbar', { name: '刷新' }).waitFor({ state: 'hidden' });
  expect(await page.evaluate(() => Reflect.get(window, 'isSame'))).toBe(true);
});
