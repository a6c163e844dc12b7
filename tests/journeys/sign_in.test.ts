import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { openPage, phone, startApp } from '../harness/journey.ts';
import { TestService } from '../servers/test_service.ts';

const anna = 'anna@example.com';

async function continueWith(page: Page, account: string) {
  await page.getByLabel('请输入手机号或邮箱').fill(account);
  await page.keyboard.press('Enter');
}

const see = (page: Page, text: string) => page.getByText(text).waitFor();
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

test('a new user registers, and whatever gets lost on the way, nothing is typed again', async () => {
  await using service = await TestService.start();
  const app = await startApp({ service: service.address });
  const page = await openPage({ app, hasOwnClock: true });
  await page.clock.install();
  await press(page, '同意并继续');
  await press(page, '登录/注册');

  service.fault('unreachable', { path: '/user/check/email', times: 1 });
  await continueWith(page, anna);
  await see(page, '网络连接失败，请稍后重试');
  await press(page, '继续');
  await see(page, '创建新账号');

  await press(page, '发送验证码');
  await see(page, '重发(60)');
  await page.clock.fastForward(40_000);
  await see(page, '重发(20)');
  await page.getByLabel('验证码', { exact: true }).fill(service.codeFor(anna));
  await page.getByLabel('设置登录密码').fill('secret');
  await page.getByRole('checkbox').check();
  service.fault('lost', { path: '/user/signup/email', times: 1 });
  await press(page, '注册并登录');
  await see(page, '网络连接失败，请稍后重试');

  await press(page, '返回');
  await press(page, '继续');
  await press(page, '登录');
  await see(page, '登录成功');
  await page.getByRole('button', { name: '账号', exact: true }).waitFor();
  expect(await page.getByRole('dialog').count()).toBe(0);
});

test('whoever has forgotten the password is signed in with a new one, and back where they were', async () => {
  await using service = await TestService.start();
  await service.signUp(anna, 'secret');
  const app = await startApp({ service: service.address });
  const page = await openPage({ app, ...phone });
  await press(page, '同意并继续');
  await press(page, '设置');
  await page.getByText('登录/注册').click();
  await continueWith(page, anna);
  await press(page, '忘记密码?');
  await page.getByText('邮箱找回').click();
  await press(page, '发送验证码');
  await see(page, '验证码已发送');
  await page.getByLabel('验证码', { exact: true }).fill(service.codeFor(anna));
  await page.getByLabel('设置新密码').fill('newer secret');
  await press(page, '确认');
  await see(page, '修改成功，已更新登录状态');
  await expect.poll(() => page.getByRole('dialog').count()).toBe(1);
  await page.getByRole('dialog', { name: '设置' }).getByText(anna).waitFor();
});
