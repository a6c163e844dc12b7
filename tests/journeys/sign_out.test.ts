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

test('signing out leaves only what the cloud lacks, and nobody else gets in by mistake', async () => {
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
  await button(page, '账号').click();
  await button(page, '退出登录').click();
  await button(page, '退出').click();
  await button(page, '登录/注册').waitFor();
  expect(await titles(page).allInnerTexts()).toEqual(['浇花']);
  // What was typed and not saved goes with the account.
  expect(await page.getByLabel(/添加任务到/).inputValue()).toBe('');
  expect(await preferences()).not.toContain('给医生');
  endFault();
  await signInAs(page, 'ben@example.com');
  await page.getByText('原账号：an***@example.com').waitFor();
  await button(page, '取消').click();
  await button(page, '关闭').click();
  await signInAs(page, 'anna@example.com');
  await titles(page).filter({ hasText: '买菜' }).waitFor();
  await expect.poll(sent).toMatchObject({ todo_list: [{}, {}] });
});
