import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { openPage, startApp } from '../harness/journey.ts';
import { signIn } from '../harness/sign_in.ts';
import { TestService } from '../servers/test_service.ts';

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
const titles = (page: Page) => page.getByRole('listitem').getByRole('button', { name: /买菜|浇花/ });

async function signInAs(page: Page, email: string): Promise<void> {
  await button(page, '登录/注册').click();
  await signIn(page, email);
}

async function addTodo(page: Page, title: string): Promise<void> {
  await page.getByLabel(/添加任务到/).fill(title);
  await page.keyboard.press('Enter');
  await titles(page).filter({ hasText: title }).waitFor();
}

test('two people at one computer: each finds what is theirs, and nothing of the other', async () => {
  await using service = await TestService.start();
  const anna = await service.signUp('anna@example.com', 'secret1');
  await service.signUp('ben@example.com', 'secret1');
  const app = await startApp({ service: service.address });
  const page = await openPage({ app });
  await button(page, '同意并继续').click();
  await signInAs(page, 'anna@example.com');
  await button(page, '账号').waitFor();
  await button(page, '待办').click();
  await addTodo(page, '买菜');
  const sent = () => service.ask('GET /sync/batch_pull', { todo_last_server_time: 0 }, anna);
  await expect.poll(sent).toMatchObject({ todo_list: [{}] });

  const endFault = service.fault('unreachable');
  await addTodo(page, '浇花');
  await page.getByLabel(/添加任务到/).fill('给医生打电话');
  const preferences = () => readFile(join(app.dataDir, 'preferences.json'), 'utf8');
  await expect.poll(preferences).toContain('给医生');
  await button(page, '搜索待办').click();
  await page.getByPlaceholder('搜索待办').fill('花');
  await page.keyboard.press('Enter');
  const searched = page.getByText(/关键字/);
  await searched.waitFor();
  await button(page, '账号').click();
  await button(page, '退出登录').click();
  await page.getByText(/还没有上传的内容先收在这台设备里/).waitFor();
  // The page begins anew: all that it has shown is gone.
  const begun = page.waitForEvent('load');
  await button(page, '退出').click();
  await begun;
  await button(page, '登录/注册').waitFor();
  await searched.waitFor({ state: 'hidden' });
  const bar = page.getByLabel(/添加任务到/);
  await bar.waitFor();
  expect([await titles(page).allInnerTexts(), await bar.inputValue()]).toEqual([[], '']);
  expect(await preferences()).not.toContain('给医生');
  endFault();

  await signInAs(page, 'ben@example.com');
  await button(page, '账号').waitFor();
  await addTodo(page, '浇花草');
  await bar.fill('送花');
  await expect.poll(preferences).toContain('送花');
  // His session ends, and she signs in over what he has typed.
  const renew = service.fault('session_ended');
  await page.evaluate(() => dispatchEvent(new Event('online')));
  await button(page, '重新登录').click();
  renew();
  await signIn(page, 'anna@example.com');
  await titles(page).filter({ hasText: '买菜' }).waitFor();
  await expect.poll(() => titles(page).allInnerTexts()).toEqual(['浇花', '买菜']);
  expect(await bar.inputValue()).toBe('给医生打电话');
  await expect.poll(sent).toMatchObject({ todo_list: [{}, {}] });
});
