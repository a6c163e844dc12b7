import { expect, test } from 'vitest';
import { openScreen } from '../harness/journey.ts';

test('a hidden list keeps its place and what was typed', async () => {
  const page = await openScreen('controls/分栏');
  const button = page.getByRole('button', { name: '显示列表' });
  const eleventhWeek = page.getByText('第 11 周');
  await page.getByLabel('搜索').fill('周会');
  await eleventhWeek.evaluate(week => week.scrollIntoView());

  await button.click();
  await eleventhWeek.waitFor({ state: 'hidden' });
  await button.click();
  await expect.poll(() => page.getByLabel('搜索').inputValue()).toBe('周会');
  const fromTop = () =>
    eleventhWeek.evaluate(week => week.getBoundingClientRect().top - Number(week.parentElement?.offsetTop));
  await expect.poll(fromTop).toBeCloseTo(0, 0);
});

test('what was removed from a list comes back by a press on 撤销, also when the list is hidden by then', async () => {
  const page = await openScreen('controls/分栏');
  const secondWeek = page.getByText('第 2 周', { exact: true });
  const button = page.getByRole('button', { name: '显示列表' });
  await secondWeek.click();
  await secondWeek.waitFor({ state: 'detached' });
  await button.click();
  await page.getByText('第 1 周').waitFor({ state: 'hidden' });
  await page.getByRole('button', { name: '撤销' }).click();
  await button.click();
  await secondWeek.waitFor();
});

test('a colour of the user’s own is given by its digits and stays in the row', async () => {
  const page = await openScreen('controls/颜色');
  const row = page.getByRole('group', { name: '颜色' }).first();
  await row.getByRole('button', { name: '自定义颜色' }).press('Enter');
  await page.getByRole('dialog').getByLabel('颜色代码').fill('#ff8800');
  await page.keyboard.press('Enter');

  const own = row.getByRole('radio', { name: '颜色 #FF8800' });
  await expect.poll(() => own.isChecked()).toBe(true);
  await row.getByRole('button', { name: '自定义颜色' }).click();
  await page.getByRole('dialog').getByRole('button', { name: '取消' }).click();
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  expect(await own.isChecked()).toBe(true);
  await own.press('ArrowLeft');
  await expect.poll(() => own.isChecked()).toBe(false);
});
