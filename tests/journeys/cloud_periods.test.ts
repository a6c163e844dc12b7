/*
 * Brings together periods from two apps, each with a phone page of its own, under one account.
 * Page b records a period in the month before without an account; then both sign in, and b merges
 * what it had. Next both answer for today while the service is unreachable, and must agree once it
 * is back. At the end page a has to show the former period, which was entered on b alone.
 */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { test } from 'vitest';
import { desktop, openPage, phone, startApp } from '../harness/journey.ts';
import { signIn } from '../harness/sign_in.ts';
import { TestService } from '../servers/test_service.ts';

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
const yes = (page: Page) => page.getByRole('radio', { name: '是' }).locator('..');
const problem = (page: Page) => page.getByRole('region', { name: '云同步' });

async function openPeriods(service: TestService): Promise<Page> {
  const app = await startApp({ service: service.address });
  const preferences = {
    policiesAccepted: true,
    onboarding_shown_v1: true,
    mobileNavTabs: ['calendar', 'cycle'],
  };
  // The restart comes after the writing, so that the app starts with these preferences; that is
  // why no policies are accepted by a press here.
  await writeFile(join(app.dataDir, 'preferences.json'), JSON.stringify(preferences));
  await app.restart();
  const page = await openPage({ app, ...phone });
  await button(page, '生理周期').tap();
  return page;
}

async function joinAccount(page: Page): Promise<void> {
  await page.setViewportSize(desktop);
  await button(page, '登录/注册').click();
  await signIn(page);
  // The sign-in is done at desktop size. Waiting for 账号 before going back to phone size keeps the
  // resize from coming in the middle of it.
  await button(page, '账号').waitFor();
  await page.setViewportSize(phone);
  await button(page, '生理周期').tap();
}

/** The third day of the month before, which is shown. */
function formerDay(page: Page) {
  const month = new Date();
  // Month and day are set in one call: on 31 March, setting the month alone would give 31
  // February, which rolls over into March. In January the month becomes -1, which is December of
  // the year before.
  month.setMonth(month.getMonth() - 1, 3);
  const name = new RegExp(`^${month.getFullYear()}-${`${month.getMonth() + 1}`.padStart(2, '0')}-03`);
  return page.locator(':not([inert]) > [role=group]').getByRole('button', { name });
}

async function recordFormerPeriod(page: Page): Promise<void> {
  await button(page, '上个月').tap();
  await formerDay(page).tap();
  await yes(page).tap();
  await button(page, '确认这段日期').tap();
  await page.getByText(/^经期第 1 天/).waitFor();
}

// Two apps take their time on a busy machine.
test('periods of two devices and of before the sign-in come together', { timeout: 120_000 }, async () => {
  await using service = await TestService.start();
  await service.signUp('anna@example.com', 'secret1');
  const [a, b] = await Promise.all([openPeriods(service), openPeriods(service)]);
  await recordFormerPeriod(b);
  for (const page of [a, b]) await joinAccount(page);
  await button(b, '查看并合并').tap();
  await b.getByText(/^经期：/).waitFor();
  await button(b, '确认合并').tap();
  await b.getByText('已合并 2 条记录').waitFor();
  await button(b, '今天').tap();

  // Both pages record the same day while neither can hear of the other; the returned function ends
  // the fault.
  const connect = service.fault('unreachable');
  for (const page of [a, b]) {
    await yes(page).tap();
    await problem(page).waitFor();
  }
  connect();
  for (const page of [a, b]) {
    await problem(page).waitFor({ state: 'hidden' });
    await page.getByText(/^经期第 1 天 · 预计/).waitFor();
  }
  await button(a, '上个月').tap();
  await formerDay(a)
    .and(a.getByRole('button', { name: /已记录经期/ }))
    .waitFor();
});
