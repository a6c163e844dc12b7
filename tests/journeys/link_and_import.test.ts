/*
 * Takes a calendar subscription through its life against a local feed server, and tries the import
 * of a file without events from the settings. The subscription fails on a missing address,
 * succeeds on the right one, fails to update and is deleted in the middle of a further update. The
 * page stays the same throughout, so each step builds on what the last one left.
 */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { SystemClock } from '../../src/base/time/clock.ts';
import { FeedServer, feedOf } from '../harness/feed_server.ts';
import { openPage, phone, startApp, tabOpened } from '../harness/journey.ts';

test('a calendar is subscribed to, seen at once, fetched in vain and deleted while it is fetched', async () => {
  const feeds = await FeedServer.start();
  onTestFinished(() => feeds[Symbol.asyncDispose]());
  // Without its dashes the day fits DTSTART, as in 20270301T090000. The lesson is today, so the
  // calendar can show it without turning pages.
  const day = new SystemClock().today.formatDateKey().replaceAll('-', '');
  const lessons = feedOf(['UID:maths', 'SUMMARY:数学', `DTSTART:${day}T090000`]);
  feeds.publish('/timetable.ics', lessons);

  const app = await startApp();
  // Written before the restart, so that the app finds the terms accepted when it starts and the
  // test need not click through them.
  const preferences = { policiesAccepted: true, onboarding_shown_v1: true };
  await writeFile(join(app.dataDir, 'preferences.json'), JSON.stringify(preferences));
  await app.restart();
  const page = await openPage({ app, ...phone });
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  const openLinkAndImport = async () => {
    // While a list is still moving, the browser takes a tap for the end of that.
    await expect
      .poll(async () => {
        await button('月历').tap();
        await tabOpened(page);
        return button('菜单').isVisible();
      })
      .toBe(true);
    await button('菜单').tap();
    await button('关联与导入').tap();
    await page.getByRole('tab', { name: '网址订阅' }).tap();
  };
  await openLinkAndImport();
  await button('已订阅').tap();
  await page.getByText('还没有已订阅的日历').waitFor();
  await button('返回').tap();

  const name = page.getByLabel('日历名称');
  const address = page.getByLabel('订阅链接', { exact: true });
  await name.fill('课表');
  await address.fill(`${feeds.url}/gone.ics`);
  await button('保存').tap();
  await page.getByText('无法找到链接所指向的日历文件（404）。').waitFor();
  await button('返回').tap();
  await openLinkAndImport();
  // After the failed attempt the name is still there when the form is opened again, so only the
  // address is filled in anew. A subscription that succeeds empties it.
  await expect.poll(() => name.inputValue()).toBe('课表');
  await address.fill(`${feeds.url}/timetable.ics`);
  await button('保存').tap();
  await page.getByText('订阅已创建').waitFor();
  expect(await name.inputValue()).toBe('');
  await button('查看').tap();
  await page.getByText('数学').filter({ visible: true }).waitFor();

  await openLinkAndImport();
  await button('已订阅').tap();
  const choose = async (entry: string) => {
    await button('管理课表').tap();
    await page.getByRole('menuitem', { name: entry }).tap();
  };
  // The address was fine until now. Of the two updates that follow, one ends in contents that
  // cannot be parsed, and the other is still running when the calendar is deleted.
  feeds.publish('/timetable.ics', lessons, 'login', 'after20s');
  await choose('更新');
  await page
    .getByText(/日历内容解析失败/)
    .first()
    .waitFor();
  await choose('更新');
  // Deleting must not begin before the update is under way, or the test would miss the case it is
  // for.
  await page.locator('[aria-busy=true]').waitFor();
  await choose('删除');
  await button('删除').tap();
  await page.getByText('还没有已订阅的日历').waitFor();
});

test('a calendar file is imported from the settings', async () => {
  const page = await openPage({ app: await startApp(), path: '/gallery/settings/关联与导入' });
  await page.getByRole('tab', { name: '文件导入' }).click();
  const choosing = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: '选择 ICS 文件' }).click();
  const chooser = await choosing;
  // The chooser is open but has no file yet, and the button must already be disabled. It gets its
  // old name back once the file is dealt with.
  expect(await page.getByRole('button', { name: '处理中...' }).isDisabled()).toBe(true);
  const buffer = Buffer.from(feedOf());
  await chooser.setFiles({ name: 'empty.ics', mimeType: 'text/calendar', buffer });
  await page.getByText('未解析到有效日程').waitFor();
  await page.getByRole('button', { name: '选择 ICS 文件' }).waitFor();
});
