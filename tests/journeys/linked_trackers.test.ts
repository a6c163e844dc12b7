import { expect, test } from 'vitest';
import { openPage, phone, startApp } from '../harness/journey.ts';

test('records come in from a file, and a todo that is linked to them adds one by keyboard', async () => {
  const page = await openPage({ app: await startApp(), ...phone });
  await page.getByRole('button', { name: '同意并继续' }).click();
  const openTab = (name: string) =>
    page.getByRole('navigation', { name: '主导航' }).getByRole('button', { name, exact: true }).click();
  await openTab('追踪');
  await page.getByRole('button', { name: '追踪数据操作' }).click();
  await page.getByRole('menuitem', { name: '导入追踪 CSV' }).click();
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: '选择 CSV 文件' }).click();
  // The heading is not a record, so two rows give 2 records. Both have the same name and type,
  // which are the two choices picked in the link later.
  const buffer = Buffer.from('记录,日期,数值,单位,类型\n阅读,2026/1/5,30,页,小说\n阅读,2026/1/6,20,页,小说');
  await (await chooser).setFiles({ name: 'a.csv', mimeType: 'text/csv', buffer });
  await page.getByRole('button', { name: '导入', exact: true }).click();
  await page.getByText('已导入 2 条记录').waitFor();

  await page.setViewportSize({ width: 1280, height: 800 });
  await openTab('待办');
  await page.getByRole('button', { name: '新建', exact: true }).click();
  await page.getByLabel('待办标题').fill('今天开始每天翻书');
  await page.getByRole('button', { name: /^追踪记录/ }).press('Enter');
  await page.getByRole('radio', { name: '阅读' }).press('Space');
  await page.getByRole('radio', { name: '小说' }).press('Space');
  await page.getByRole('button', { name: '确认关联' }).press('Enter');
  await page
    .getByRole('button', { name: /^追踪记录/ })
    .getByText('阅读 · 小说')
    .waitFor();
  await page.keyboard.press('Control+Enter');

  // Even a double click must leave one open field: the locator below is strict and throws if it
  // finds two.
  await page.getByRole('checkbox', { name: '翻书' }).dblclick();
  const value = page.getByRole('textbox', { name: '数值' });
  // The keys typed next go to whatever has the focus, so the field must have it first.
  await expect.poll(() => value.evaluate(field => field === document.activeElement)).toBe(true);
  // A comma is not taken as a decimal point: the field reports an error, and the value is entered
  // again as 12.5.
  await page.keyboard.type('12,5');
  await page.keyboard.press('Enter');
  await page.getByRole('alert').getByText('请输入有效数值').waitFor();
  await value.fill('12.5');
  await page.keyboard.press('Enter');
  await openTab('追踪');
  await page.getByRole('button', { name: '阅读', exact: true }).click();
  await expect.poll(() => page.getByRole('region', { name: '阅读' }).innerText()).toContain('12.5');
});
