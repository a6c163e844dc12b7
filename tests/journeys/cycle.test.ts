/*
 * Lives through a period over two months by setting the page's clock and loading the app again.
 * The first period starts on 1 December, is closed in January, and is then made longer by an
 * answer for a later day. A note for that day is written, guarded against leaving, kept over a
 * restart and deleted, while the period itself stays.
 */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { openPage, phone, startApp } from '../harness/journey.ts';

test('a month of answers: two quick taps, a forgotten end, one day more, and what a day was like', async () => {
  const app = await startApp();
  const preferences = {
    policiesAccepted: true,
    onboarding_shown_v1: true,
    mobileNavTabs: ['calendar', 'cycle'],
  };
  await writeFile(join(app.dataDir, 'preferences.json'), JSON.stringify(preferences));
  await app.restart();
  const page = await openPage({ app, ...phone, hasOwnClock: true });
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  // The months beside the one in sight may have the same day.
  const day = (name: RegExp) => page.locator(':not([inert]) > [role=group]').getByRole('button', { name });
  const openOn = async (time: string) => {
    await page.clock.install({ time: `${time}T10:00:00` });
    await page.goto(app.url);
    await button('生理周期').tap();
  };
  const yes = page.getByRole('radio', { name: '是' }).locator('..');
  await openOn('2026-12-01');
  // The second tap must not take back the first. The expected end counts five days with the first:
  // 1 to 5 December.
  await yes.dblclick();
  await page.getByText('经期第 1 天 · 预计12月5日结束').waitFor();

  await openOn('2027-01-06');
  await button('确认结束').tap();
  await button('查看').tap();
  await day(/^2026-12-05，已记录经期，经期结束/).waitFor();
  await button('今天').tap();
  await yes.tap();
  await page.getByText('经期第 1 天 · 预计1月10日结束').waitFor();

  await button('上个月').tap();
  // The day is two after the confirmed end, so the app asks whether to extend; 1 to 7 December
  // makes it day 7.
  await day(/^2026-12-07/).tap();
  await yes.tap();
  await page.getByText('延长这次经期？').waitFor();
  await button('确认修改').tap();
  await page.getByText('经期第 7 天').waitFor();

  await button('记录感受').tap();
  await page.getByText('中等').tap();
  await page.getByRole('textbox', { name: '备注' }).fill('头疼');
  // dispatchEvent returns false when a listener has called preventDefault, which here means that
  // the page objects to being closed with an unsaved note.
  const closesAtOnce = () => window.dispatchEvent(new Event('beforeunload', { cancelable: true }));
  expect(await page.evaluate(closesAtOnce)).toBe(false);
  await page.goBack();
  await button('继续编辑').tap();
  await button('保存').tap();
  await page.getByRole('region', { name: '12月7日的小记' }).getByText('头疼').waitFor();

  await app.restart();
  await openOn('2027-01-06');
  await button('上个月').tap();
  await day(/^2026-12-07，已记录经期，经期结束，经量：中等、备注/).tap();
  await button('删除当天记录').tap();
  await button('删除').tap();
  await button('记录感受').waitFor();
  await page.getByText('经期第 7 天').waitFor();
});
