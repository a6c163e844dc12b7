/*
 * Walks through the settings on phone and desktop widths: how they are reached, where going back
 * leads, and how the tabs of the bar are chosen. `startWithTabs` prepares an app whose preferences
 * are already stored, so the tests begin behind the first questions and with a known bar.
 * `heading` tells which page or section is open, and `tabs` reads the bar.
 */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { desktop, openPage, phone, startApp } from '../harness/journey.ts';

async function startWithTabs(mobileNavTabs?: readonly string[]) {
  const app = await startApp();
  const preferences = {
    policiesAccepted: true,
    onboarding_shown_v1: true,
    // The button of the assistant is no tab.
    showMobileAiButton: false,
    ...(mobileNavTabs && { mobileNavTabs }),
  };
  // The app is running by now, so the restart is needed for it to begin with this file. With no
  // tabs given, the key is left out and the app's own default applies.
  await writeFile(join(app.dataDir, 'preferences.json'), JSON.stringify(preferences));
  await app.restart();
  return app;
}

const heading = (page: Page, name: string) => page.getByRole('heading', { name, exact: true });
const tabs = (page: Page) => page.getByRole('navigation', { name: '主导航' }).getByRole('button');

test.each([
  [['almanac', 'calendar', 'course', 'todo', 'note', 'record', 'weather', 'birthday', 'festivals']],
  [['overview', 'arrange', 'cycle', 'date_calc', 'almanac_detail', 'auspicious', 'upcoming']],
])('on a phone two presses lead from each tab to the settings: %s', async ids => {
  const page = await openPage({ app: await startWithTabs(ids), ...phone });
  const button = page.getByRole('button', { name: '设置', exact: true });
  const menu = page.getByRole('main').getByRole('button', { name: '菜单' });
  for (const tab of await tabs(page).all()) {
    await tab.tap();
    // Some pages show the settings button, others keep it in their menu. `or` waits for whichever
    // comes, and `first` is needed as both may be there. `isVisible` does not wait, so it can be
    // asked after this and not before.
    await button.or(menu).first().waitFor();
    if (!(await button.isVisible())) await menu.tap();
    await button.tap();
    await heading(page, '设置').waitFor();
    await page.goBack();
    await heading(page, '设置').waitFor({ state: 'hidden' });
  }
});

test('the chosen section outlasts every change of the width, and going back leads to the list, then out', async () => {
  const page = await openPage({ app: await startWithTabs() });
  await tabs(page).and(page.getByLabel('设置')).click();
  await page.getByRole('button', { name: '日历设置' }).click();
  // This width has room for the list alone, so the section's heading goes. The choice is kept, and
  // the heading is back once the window is wide again.
  await page.setViewportSize({ width: 500, height: 800 });
  await heading(page, '日历设置').waitFor({ state: 'hidden' });
  await page.getByRole('button', { name: '关于软件' }).waitFor();
  await page.setViewportSize(desktop);
  await heading(page, '日历设置').waitFor();

  await page.setViewportSize(phone);
  await page.getByRole('button', { name: '关于软件' }).click();
  await page.getByRole('button', { name: '开源许可' }).click();
  await page.setViewportSize(desktop);
  await heading(page, '开源许可').waitFor();
  await page.setViewportSize(phone);
  // Each step back closes one level: the licences, the section that led to them, the list. The
  // fourth heading check, after the loop, shows that the last step has left the settings.
  for (const title of ['开源许可', '关于软件', '设置']) {
    await heading(page, title).waitFor();
    await page.goBack();
  }
  await heading(page, '设置').waitFor({ state: 'hidden' });
  expect(await tabs(page).count()).toBe(5);
});

test('the bar follows at once, and has the same tabs after a restart', async () => {
  const app = await startWithTabs(['todo', 'note']);
  const page = await openPage({ app, ...phone });
  await page.getByRole('button', { name: '菜单' }).tap();
  await page.getByRole('button', { name: '设置' }).tap();
  await page.getByRole('button', { name: '底部导航栏' }).tap();
  expect(await page.getByRole('button', { name: /^移除/ }).count()).toBe(0);
  await page.getByRole('button', { name: '添加生日' }).tap();
  // The key on the handle moves the row up by one: 待办, 便签, 生日 becomes 待办, 生日, 便签. So the row
  // dragged next starts in third place.
  await page.getByRole('button', { name: '拖动排序生日' }).press('ArrowUp');

  // A finger that rests on a row picks it up.
  const rows = page.getByRole('listitem');
  const { x = 0, y = 0, height = 0 } = (await rows.filter({ hasText: '便签' }).boundingBox()) ?? {};
  // The touchscreen of Playwright can tap but not hold and move, so the touches are sent through
  // the developer tools' protocol.
  const devTools = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    devTools.send('Input.dispatchTouchEvent', { type, touchPoints });
  // From the middle of the third row the finger goes to two heights above its top, which is two
  // and a half rows up and past the first one. That puts 便签 in front. It may move once the row is
  // marked as lifted, hence the wait in between.
  await touch('touchStart', { x: x + 80, y: y + height / 2 });
  await page.locator('[data-lifted]').waitFor();
  await touch('touchMove', { x: x + 80, y: y - 2 * height });
  await touch('touchEnd');
  await expect.poll(() => rows.allInnerTexts()).toEqual(['便签', '待办', '生日']);
  // What was chosen last is kept, even when the window is closed right after it.
  await page.close();

  await app.restart();
  const next = await openPage({ app, ...phone });
  await tabs(next).first().waitFor();
  expect(await tabs(next).allInnerTexts()).toEqual(['便签', '待办', '生日']);
  await next.getByRole('button', { name: '菜单' }).tap();
  await next.getByRole('button', { name: '设置' }).tap();
  await next.getByRole('button', { name: '底部导航栏' }).tap();
  await next.getByRole('button', { name: '恢复默认' }).tap();
  // The first step leads from the section to the list, the second out of the settings to the page
  // with the bar.
  await next.goBack();
  await next.goBack();
  await expect.poll(() => tabs(next).allInnerTexts()).toEqual(['月历', '日程', '待办', '便签', '追踪']);
});

test('who comes for one section goes back to where he was', async () => {
  const page = await openPage({ app: await startWithTabs(['almanac', 'calendar']), ...phone });
  await page.getByRole('button', { name: '菜单' }).tap();
  // This entry opens the section directly, without the list. One step back must therefore end at
  // the page with the menu, which the next tap on 菜单 relies on.
  await page.getByRole('button', { name: '导航栏', exact: true }).tap();
  await heading(page, '底部导航栏').waitFor();
  await page.getByRole('button', { name: '返回' }).tap();

  // What has no place on the bar is in this menu.
  await page.getByRole('button', { name: '菜单' }).tap();
  await page.getByRole('dialog').getByRole('button', { name: '便签' }).tap();
  // A page opened from the menu gets a place after the two tabs that were chosen.
  expect(await tabs(page).allInnerTexts()).toEqual(['月历', '日程', '便签']);
});
