import { expect, test } from 'vitest';
import { openPage, phone, startApp } from '../harness/journey.ts';

test('a countdown is saved from the field in which the last number was typed', async () => {
  const page = await openPage({ app: await startApp() });
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.getByRole('button', { name: '工具箱' }).click();
  await page.getByRole('button', { name: '倒数日' }).click();
  await page.getByRole('button', { name: '新建', exact: true }).last().click();
  await page.getByRole('textbox', { name: '名称' }).fill('浇花');
  await page.getByRole('button', { name: '选择目标日期' }).click();
  await page.getByRole('button', { name: '确定' }).click();
  await page.getByText('每周', { exact: true }).click();
  await page.getByRole('textbox', { name: '重复间隔' }).click();
  await page.keyboard.type('3');
  await page.keyboard.press('Control+Enter');
  const countdown = page.getByRole('list', { name: '倒数日' }).getByRole('listitem');
  await expect.poll(() => countdown.innerText()).toMatch(/浇花\s+每3周/);
  // A screen reader finds it, too, though the list is a dialog itself.
  expect(await page.getByRole('status').getByText('已创建倒数日').count()).toBe(1);
});

test('a birthday that is typed as an event becomes one by one press', async () => {
  const page = await openPage({ app: await startApp(), ...phone });
  await page.getByRole('button', { name: '同意并继续' }).tap();
  await page.getByRole('button', { name: '新建', exact: true }).tap();
  await page.getByRole('textbox', { name: '日程标题' }).fill('老婆生日1988年5月20日');
  await page.getByRole('button', { name: '存为生日，每年重复' }).tap();
  await page.getByText(/「老婆生日」已安排在.*5月20日/).waitFor();
});
