import { expect, test } from 'vitest';
import { openPage, startApp } from '../harness/journey.ts';

test('a tool takes the place of the toolbox, keeps what was typed, and leads to a day of the calendar', async () => {
  const page = await openPage({ app: await startApp(), hasOwnClock: true });
  await page.clock.install({ time: '2027-01-31T10:00:00' });
  await page.reload();
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.getByRole('button', { name: '待办', exact: true }).click();
  await page.getByRole('button', { name: '工具箱' }).click();
  await page.getByRole('button', { name: '日期计算' }).click();
  await expect.poll(() => page.getByRole('dialog').count()).toBe(1);

  await page.getByRole('tab', { name: '日期推算' }).click();
  const amount = page.getByLabel('推算数量');
  await amount.fill('');
  await amount.pressSequentially('0026');
  await page.getByRole('tab', { name: '公农历换算' }).click();
  await page.getByRole('tab', { name: '日期推算' }).click();
  expect(await amount.inputValue()).toBe('0026');

  const shift = page.getByRole('tabpanel', { name: '日期推算' });
  await shift.getByRole('button', { name: '在日历中查看' }).click();
  await expect.poll(() => page.getByRole('dialog').count()).toBe(0);
  await page.getByRole('region', { name: '当天日程' }).getByText('2027年2月26日').waitFor();
  await page.getByRole('button', { name: '新建日程' }).last().click();
  await page.getByText(/2月26日 周五/).waitFor();
});
