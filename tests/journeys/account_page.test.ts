/*
 * Walks through the account pages in a real browser, against a test service that can be told to
 * fail. Each test starts its own app with startWith, and those with accounts sign up a user on the
 * service first. Faults are set between signing in and a restart, which shows what the app still
 * knows from its own storage.
 */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { openPage, phone, startApp } from '../harness/journey.ts';
import { signIn } from '../harness/sign_in.ts';
import { TestService } from '../servers/test_service.ts';

/**
 * The preferences are written into the data folder from outside, so the app has to restart before
 * it takes them up. Without a service, the app gets no address for one.
 */
async function startWith(service: TestService | null = null) {
  const app = await startApp({ service: service?.address });
  const preferences = { policiesAccepted: true, onboarding_shown_v1: true, user_birthday_iso: '1990-01-20' };
  await writeFile(join(app.dataDir, 'preferences.json'), JSON.stringify(preferences));
  await app.restart();
  return app;
}

/**
 * The option exact matters for strings only. A regular expression may match part of a name, which
 * is how a button with more text after 登录/注册 is found.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });

test('the account beside its avatar: a new name is there without the service, and the way out leads to signing in', async () => {
  await using service = await TestService.start();
  await service.signUp('anna@example.com', 'secret1');
  const app = await startWith(service);
  const page = await openPage({ app });
  await button(page, '登录/注册').click();
  await signIn(page);
  await button(page, '账号').click();
  await button(page, '昵称：修改').click();
  await page.getByLabel('请输入昵称').fill('Lily');
  await button(page, '保存').click();
  await page.getByText('昵称已保存').waitFor();

  // From here on the new name can come only from what the app has stored.
  service.fault('unreachable');
  await app.restart();
  await page.goto(app.url);
  await button(page, '账号').click();
  const account = page.getByRole('dialog', { name: '账号' });
  // Polls, because the dialog may be open before its text is filled in.
  await expect.poll(() => account.innerText()).toContain('Lily');
  await expect.poll(() => account.innerText()).toContain('1990年1月20日');
  await button(page, '退出登录').click();
  await button(page, '退出').click();
  await account.waitFor({ state: 'hidden' });
  await button(page, '登录/注册').click();
  await page.getByPlaceholder('请输入手机号或邮箱').waitFor();
});

test('an account whose session has ended can be renewed, and left', async () => {
  await using service = await TestService.start();
  await service.signUp('anna@example.com', 'secret1');
  const app = await startWith(service);
  const page = await openPage({ app });
  await button(page, '登录/注册').click();
  await signIn(page);
  await button(page, '账号').waitFor();
  service.fault('session_ended');
  await app.restart();
  await page.goto(app.url);
  await button(page, '重新登录').click();
  await page.getByPlaceholder('请输入手机号或邮箱').waitFor();
  // Closing the form without signing in leaves the session ended, so the second way to the form,
  // through the account, can be tried too.
  await button(page, '关闭').click();
  await button(page, '账号').click();
  await button(page, /登录已过期，请重新登录/).click();
  await page.getByPlaceholder('请输入手机号或邮箱').waitFor();
  await button(page, '关闭').click();
  await button(page, '退出登录').click();
  await button(page, '退出').click();
  await button(page, '登录/注册').waitFor();
});

test('on a phone the settings lead to the account, and back when it is left', async () => {
  await using service = await TestService.start();
  await service.signUp('anna@example.com', 'secret1');
  const page = await openPage({ app: await startWith(service), ...phone });
  await button(page, '设置').tap();
  await button(page, /^登录\/注册/).tap();
  await signIn(page);
  await button(page, 'anna@example.com').waitFor();
  // Another device has changed the nickname.
  const elsewhere = await service.logIn('anna@example.com', 'secret1');
  // Goes straight to the service with a session of its own, so the app learns of the name only by
  // asking.
  await service.ask('POST /user/update/nickname', { nick_name: '小满' }, elsewhere);
  // Leaving the settings and opening them again is what brings up the new nickname.
  await button(page, '返回').tap();
  await button(page, '设置').tap();
  await button(page, '小满').tap();
  await page.getByRole('heading', { name: '账号信息' }).waitFor();
  await button(page, '退出登录').tap();
  await button(page, '退出').tap();
  // The page begins anew.
  await page.getByRole('heading', { name: '账号信息' }).waitFor({ state: 'hidden' });
  await button(page, '设置').tap();
  await button(page, /^登录\/注册/).waitFor();
});

test('without a service nothing of accounts is to be seen', async () => {
  const page = await openPage({ app: await startWith(), ...phone });
  await button(page, '菜单').tap();
  // count doesn't wait, and would also be 0 on a page that isn't drawn yet; so something that must
  // be there is awaited first.
  await page.getByText('管理设置').waitFor();
  expect(await page.getByText(/登录|账号信息/).count()).toBe(0);
  await page.goBack();
  await button(page, '设置').tap();
  await button(page, '软件设置').waitFor();
  expect(await page.getByText(/登录|账号信息/).count()).toBe(0);
});
