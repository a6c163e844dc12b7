import type { Page } from 'playwright-core';

/** Signs in on the page for that, however it was opened. */
export async function signIn(page: Page, email = 'anna@example.com', password = 'secret1'): Promise<void> {
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  await page.getByPlaceholder('请输入手机号或邮箱').fill(email);
  await button('继续').click();
  await page.getByPlaceholder('请输入登录密码').fill(password);
  await page.getByRole('checkbox').check();
  await button('登录').click();
}
