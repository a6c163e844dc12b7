import type { Locator, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { openPage, startApp } from '../harness/journey.ts';
import { signIn } from '../harness/sign_in.ts';
import { TestService } from '../servers/test_service.ts';

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
const row = (page: Page | Locator, title: string) => page.getByRole('listitem').filter({ hasText: title });
const dialog = (page: Page) => page.getByRole('dialog').last();

/** The todos of another device of the same account. */
async function openTodos(service: TestService): Promise<Page> {
  const page = await openPage({ app: await startApp({ service: service.address }) });
  await button(page, '同意并继续').click();
  await button(page, '登录/注册').click();
  await signIn(page);
  await button(page, '账号').waitFor();
  await button(page, '待办').click();
  return page;
}

async function openForm(page: Page, title: string): Promise<void> {
  await row(page, title).getByRole('button', { name: title }).click();
  await dialog(page).getByRole('button', { name: '编辑' }).click();
}

// Two apps take their time on a busy machine.
test('what comes from another device leaves alone what is being typed', { timeout: 120_000 }, async () => {
  await using service = await TestService.start();
  await service.signUp('anna@example.com', 'secret1');
  const [a, b] = await Promise.all([openTodos(service), openTodos(service)]);
  await a.getByLabel(/添加任务到/).focus();
  await a.keyboard.type('买菜');
  await a.keyboard.press('Enter');
  await openForm(a, '买菜');
  await button(a, '子任务').click();
  for (const text of ['葱', '姜', '蒜']) {
    await a.keyboard.type(text);
    await a.keyboard.press('Enter');
  }
  await button(a, '保存').click();

  await row(b, '买菜').getByRole('button', { name: '买菜' }).click();
  const entries = dialog(b).getByRole('list', { name: '子任务' });
  await entries.getByRole('button', { name: '蒜' }).click();
  // The caret goes behind 蒜, so that the entry reads 蒜两头. It is not finished with Enter, and is
  // still open when the change from a arrives.
  await b.keyboard.press('End');
  await b.keyboard.type('两头');
  await openForm(a, '买菜');
  await dialog(a).getByRole('textbox').first().fill('去超市');
  await dialog(a).getByRole('list', { name: '子任务' }).getByRole('textbox').first().fill('大葱');
  await button(a, '保存').click();
  // Waiting for 大葱 makes sure that the change has come in before typing goes on. Without it the
  // rest could be typed too early, and the test would prove nothing.
  await entries.getByText('大葱').waitFor();
  await b.keyboard.type('，一盒鸡蛋');
  await b.keyboard.press('Enter');
  await entries.getByText('蒜两头，一盒鸡蛋').waitFor();

  await dialog(b).getByRole('button', { name: '编辑' }).click();
  const title = dialog(b).getByRole('textbox').first();
  await title.fill('去菜场');
  await openForm(a, '去超市');
  await dialog(a).getByPlaceholder('描述（可选）').fill('带袋子');
  await button(a, '保存').click();
  await b.getByText('带袋子').waitFor();
  // The description from a is already in sight on b, yet the field keeps its own text. After
  // saving, both pages must show the title from b along with the description from a.
  expect(await title.inputValue()).toBe('去菜场');
  await button(b, '保存').click();
  for (const page of [a, b]) await row(page, '去菜场').getByText('带袋子').waitFor();
});

test('what the service refuses is told, and goes when the user tries again', async () => {
  await using service = await TestService.start();
  await service.signUp('anna@example.com', 'secret1');
  const page = await openTodos(service);
  const end = service.fault('refused', { path: '/sync/push', status: 503 });
  await page.getByLabel(/添加任务到/).fill('看牙');
  await page.keyboard.press('Enter');
  await button(page, '存在失败任务，点击查看').click();
  await dialog(page).getByRole('heading', { name: '云服务异常，将自动重试' }).waitFor();
  await row(dialog(page), '看牙').last().waitFor();

  // The fault has to end before the retry, or the push would be refused again.
  end();
  await button(page, '全部重试').click();
  await dialog(page).getByText('已开启的内容没有待同步任务').waitFor();
  await page.keyboard.press('Escape');
  await button(page, '点击打开云同步').waitFor();
});
