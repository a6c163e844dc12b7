import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { test } from 'vitest';
import { desktop, openPage, startApp } from '../harness/journey.ts';

test('the first plan is on the calendar at once, where a long press gives a day another shift', async () => {
  const app = await startApp();
  const preferences = { policiesAccepted: true, mobileNavTabs: ['calendar', 'arrange'] };
  await writeFile(join(app.dataDir, 'preferences.json'), JSON.stringify(preferences));
  await app.restart();
  const page = await openPage({ app, ...desktop, hasTouch: true });
  const tab = (name: string) => page.getByRole('navigation').getByRole('button', { name, exact: true });
  await tab('排班日历').tap();
  await page.getByRole('button', { name: '新建排班' }).tap();
  await page.getByRole('button', { name: '保存' }).first().tap();
  await page.getByRole('heading', { name: '早班' }).waitFor();

  await tab('日程').tap();
  const today = page.locator('td[aria-current=date]');
  await today.getByText('早班').waitFor();
  const { x = 0, y = 0, width = 0, height = 0 } = (await today.boundingBox()) ?? {};
  const devTools = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    devTools.send('Input.dispatchTouchEvent', { type, touchPoints });
  await touch('touchStart', { x: x + width / 2, y: y + height / 2 });
  await page.getByText('新建全天日程').first().waitFor();
  await touch('touchEnd');
  await page.getByRole('dialog').getByRole('button', { name: '夜班' }).tap();
  await today.getByText('夜班').waitFor();
  await page.getByText('已设为「夜班」').waitFor();

  await tab('排班日历').tap();
  await page.getByRole('heading', { name: '夜班' }).waitFor();
  await page.getByRole('button', { name: '调班' }).tap();
  await page.getByRole('dialog').getByRole('button', { name: '恢复循环排班' }).tap();
  await page.getByRole('heading', { name: '早班' }).waitFor();
});
