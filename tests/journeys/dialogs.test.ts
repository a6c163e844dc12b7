import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { openScreen, phone } from '../harness/journey.ts';

const samples = 'controls/对话框与菜单';
const press = async (page: Page, ...keys: string[]) => {
  for (const key of keys) await page.keyboard.press(key);
};
const focused = (page: Page) => page.evaluate(() => document.activeElement?.textContent);
/** The buttons that a screen reader finds. */
async function readOut(page: Page) {
  const devTools = await page.context().newCDPSession(page);
  const { nodes } = await devTools.send('Accessibility.getFullAXTree');
  await devTools.detach();
  return nodes
    .filter(({ role, ignored }) => role?.value === 'button' && !ignored)
    .map(node => node.name?.value);
}

test('the keyboard alone leads through menus and dialogs, and back to where it was', async () => {
  const page = await openScreen(samples);

  await page.getByRole('button', { name: '菜单', exact: true }).focus();
  await press(page, 'Enter');
  await page.getByRole('menu').waitFor();
  await press(page, 'End', 'Enter');
  await page.getByRole('alertdialog', { name: '确认删除' }).waitFor();
  await press(page, 'Escape');
  await page.getByText('菜单：false').waitFor();
  expect(await focused(page)).toBe('菜单');

  await page.getByRole('button', { name: '文字输入' }).focus();
  await press(page, 'Enter');
  await page.getByRole('dialog', { name: '编辑标签' }).waitFor();
  await expect.poll(() => readOut(page)).toEqual(['删除', '取消', '保存']);
  await press(page, 'Tab', 'Enter');
  await page.getByRole('alertdialog').waitFor();
  await press(page, 'Escape');
  await page.getByRole('alertdialog').waitFor({ state: 'detached' });
  expect(await focused(page)).toBe('删除');
  await press(page, 'Escape');
  await page.getByText('文字输入：null').waitFor();
  expect(await focused(page)).toBe('文字输入');
});

test('a form keeps what is typed when it becomes a sheet, and is pulled down to close', async () => {
  const page = await openScreen(samples);
  await page.getByRole('button', { name: '表单' }).click();
  await page.getByLabel('名称').fill('发布会');
  await page.setViewportSize(phone);
  await page.waitForFunction(
    width => document.querySelector('[role=dialog]')?.clientWidth === width,
    phone.width,
  );
  expect(await page.getByLabel('名称').inputValue()).toBe('发布会');

  const title = await page.getByRole('heading', { name: '新建清单' }).boundingBox();
  const top = title?.y ?? 0;
  await page.mouse.move(100, top);
  await page.mouse.down();
  await page.mouse.move(100, top + 200);
  await page.mouse.up();
  await page.getByText('表单：null').waitFor();
});

test('Enter ends a word that is being composed, not the dialog', async () => {
  const page = await openScreen(samples);
  await page.getByRole('button', { name: '文字输入' }).click();
  await page.getByRole('textbox').press('End');
  const input = await page.context().newCDPSession(page);
  await input.send('Input.imeSetComposition', { text: 'hui', selectionStart: 3, selectionEnd: 3 });
  await input.send('Input.dispatchKeyEvent', {
    type: 'rawKeyDown',
    code: 'Enter',
    windowsVirtualKeyCode: 229,
  });
  await input.send('Input.insertText', { text: '会' });
  expect(await page.getByRole('textbox').inputValue()).toBe('春季发布会会');
  await press(page, 'Enter');
  await page.getByText('文字输入："春季发布会会"').waitFor();
});

test('a double press opens a dialog as one press does, and a press beside it closes it', async () => {
  const page = await openScreen(samples);
  await page.getByRole('button', { name: '文字输入' }).dblclick();
  await page.getByRole('button', { name: '删除', exact: true }).dblclick();
  await page.getByRole('alertdialog').waitFor();
  await page.mouse.click(5, 5);
  await page.getByRole('alertdialog').waitFor({ state: 'detached' });
  await press(page, 'Escape');
  await page.locator('[role=dialog]').waitFor({ state: 'detached' });
});

test('a dialog over another darkens the page no further, and the back gesture closes it alone', async () => {
  const page = await openScreen(samples);
  await page.getByRole('button', { name: '文字输入' }).click();
  await page.getByRole('button', { name: '删除', exact: true }).click();
  await page.getByRole('alertdialog').waitFor();
  // The page is darkened only once.
  const shades = await page.locator('.MuiBackdrop-root').evaluateAll(backdrops => {
    return backdrops.map(backdrop => getComputedStyle(backdrop).backgroundColor !== 'rgba(0, 0, 0, 0)');
  });
  expect(shades).toEqual([true, false]);
  await page.goBack();
  await page.getByRole('alertdialog').waitFor({ state: 'detached' });
  await page.getByRole('dialog', { name: '编辑标签' }).waitFor();
  await page.goBack();
  await page.getByText('文字输入：null').waitFor();
});

test('while the user has to wait, no key and no back gesture leads elsewhere', async () => {
  const page = await openScreen('controls/等待', { hasOwnClock: true });
  await page.clock.install();
  await page.clock.pauseAt(Date.now() + 1000);
  await page.getByRole('button', { name: '导入' }).focus();
  await press(page, 'Enter');
  const overlay = page.getByRole('dialog', { name: '正在导入系统日历' });
  await overlay.waitFor();
  await press(page, 'Escape', 'Tab', 'Enter');
  await page.goBack();
  await page.clock.runFor(1300);
  await page.getByRole('dialog', { name: '正在导入系统日历 60%' }).waitFor();
  await page.clock.runFor(2000);
  await overlay.waitFor({ state: 'detached' });
  expect(await focused(page)).toBe('导入');
});
