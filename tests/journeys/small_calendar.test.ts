import { expect, test } from 'vitest';
import { openPage, openScreen, startApp } from '../harness/journey.ts';

test('the app draws the small calendar in a window of its own, where all of it can be pressed', async () => {
  const page = await openScreen('small_calendar/窗口');
  const opened = page.waitForEvent('popup');
  await page.getByRole('button', { name: '打开' }).click();
  const small = await opened;
  await small.getByRole('gridcell', { name: /1月20日/ }).click();
  await small.getByRole('gridcell', { name: /1月20日/, selected: true }).waitFor();
  await small.getByRole('button', { name: '更多' }).click();
  await small.getByRole('menuitem', { name: '固定窗口' }).click();
  await small.getByRole('button', { name: '更多' }).click();
  await small.getByRole('menuitemradio', { name: '取消固定' }).waitFor();

  const reopened = page.waitForEvent('popup');
  await small.evaluate(() => window.close());
  await page.getByRole('button', { name: '打开' }).click();
  // The button does not lie behind the menu that was open.
  await (await reopened).getByRole('button', { name: '更多' }).waitFor();
});

test('alone, the small calendar becomes the main window for what needs more room', async () => {
  const page = await openPage({ app: await startApp(), path: '/tray' });
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.getByRole('button', { name: '下月' }).waitFor();
  const tabs = page.getByRole('navigation', { includeHidden: true });
  expect(await tabs.count()).toBe(0);
  await page.getByRole('button', { name: '新建日程' }).first().click();
  await page.getByRole('dialog', { name: '新建' }).getByPlaceholder('日程标题').waitFor();
  expect(await tabs.count()).toBe(1);
});
