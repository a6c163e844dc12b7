import { expect, test } from 'vitest';
import { openPage, phone, startApp } from '../harness/journey.ts';

test('a new user on a phone is shown one control after the other, and never again', async () => {
  const app = await startApp({ showsTips: true });
  const page = await openPage({ app, ...phone });
  await page.getByRole('button', { name: '同意并继续' }).tap();
  const tip = page.getByRole('dialog');
  for (const title of ['快速回到今天', '拖动展开 / 收缩日历', '快速新建', '自定义导航栏']) {
    await tip.getByRole('heading', { name: title }).waitFor();
    // Anywhere.
    await page.touchscreen.tap(200, 300);
  }
  await tip.waitFor({ state: 'hidden' });
  await page.getByRole('button', { name: '新建', exact: true }).tap();
  await page.getByRole('dialog', { name: '新建' }).waitFor();
  expect(await tip.count()).toBe(1);
});
