import { expect, test } from 'vitest';
import { openPage, openScreen, phone, startApp } from '../harness/journey.ts';
import { catchLinks } from '../harness/opened_links.ts';

test('Corvi助手 keeps what is written, answers, and stays below what the answer leads to', async () => {
  const page = await openPage({ app: await startApp() });
  const field = page.getByRole('textbox', { name: '输入任何问题' });
  const open = () => page.getByRole('button', { name: 'Corvi助手' }).click();
  await page.getByRole('button', { name: '同意并继续' }).click();
  await open();
  await field.fill('100天后');
  await field.press('Enter');
  await page.keyboard.type('是几号');
  await field.press('Escape');
  await field.waitFor({ state: 'detached' });
  await open();
  await page.setViewportSize(phone);
  await expect.poll(() => field.inputValue()).toBe('100天后\n是几号');

  await page.getByRole('button', { name: '发送' }).click();
  await page.getByRole('button', { name: '去看看日期计算' }).click();
  await page.getByText('日期推算').waitFor();
  await page.keyboard.press('Escape');
  await page.getByText('日期推算').waitFor({ state: 'detached' });
  await page.getByRole('button', { name: '清空对话' }).click();
  await page.getByText('嗨！我是Corvi').waitFor();
});

test('an answer fetches no picture, leads only out of the app, and leaves whoever reads where they are', async () => {
  const openedLink = await catchLinks();
  const page = await openScreen('assistant/链接');
  const list = page.getByRole('log');
  await page.getByText('点我').click();
  await page.getByRole('link', { name: '官网' }).click();
  expect(await openedLink()).toBe('https://example.com/');
  expect(await list.locator('img').count()).toBe(0);

  const place = () => list.evaluate(({ scrollTop, scrollHeight }) => ({ scrollTop, scrollHeight }));
  const whenGrown = async () => {
    const { scrollHeight: before } = await place();
    await expect.poll(async () => (await place()).scrollHeight).toBeGreaterThan(before + 100);
    return (await place()).scrollTop;
  };
  await page.getByRole('textbox').fill('成都');
  await page.getByRole('button', { name: '发送' }).click();
  await page.getByText('宽窄巷子').first().waitFor();
  const followed = (await place()).scrollTop;
  expect(await whenGrown()).toBeGreaterThan(followed);
  await list.evaluate(element => element.scrollTo(0, 40));
  expect(await whenGrown()).toBe(40);
});
