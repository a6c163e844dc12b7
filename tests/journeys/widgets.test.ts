import { expect, test } from 'vitest';
import { addressToGoOn } from '../../src/platform/windows.ts';
import { openPage, startApp } from '../harness/journey.ts';

test('a widget shows what changes, and leads to the very item without taking unsaved words away', async () => {
  const page = await openPage({ app: await startApp() });
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  const title = page.getByLabel('日程标题');
  await button('同意并继续').click();
  await button('设置').click();
  await button('桌面小组件').click();
  const add = async (name: string) => {
    const opened = page.context().waitForEvent('page');
    await button(`添加到桌面：${name}`).click();
    return opened;
  };
  await add('今日信息 小号');
  // The second widget takes the place of the first.
  const widget = await add('近期事件 中号');
  await widget.getByText('近期没有安排').waitFor();

  await button('关闭').click();
  await button('新建日程').click();
  await title.fill('牙医');
  await page.keyboard.press('Enter');
  const dentist = widget.getByRole('button', { name: '牙医' });
  await dentist.waitFor();

  await button('新建日程').click();
  await title.fill('买票');
  await dentist.click();
  await button('继续编辑').click();
  expect(await title.inputValue()).toBe('买票');
  await dentist.click();
  await button('离开').click();
  await button('删除').click();
  await page.getByRole('alertdialog').getByRole('button', { name: '删除' }).click();
  await dentist.waitFor({ state: 'detached' });

  // This is what 打开Corvel日历 does in the menu of the icon.
  const next = await page.context().newPage();
  await next.goto(addressToGoOn(page.url()));
  const returned = next.context().waitForEvent('page');
  await next.getByRole('button', { name: '新建日程', exact: true }).click();
  await (await returned).getByText('近期没有安排').waitFor();
});
