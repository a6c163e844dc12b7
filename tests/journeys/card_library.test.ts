/*
 * Drives one phone page through adding two clocks from the library and compares their boxes on
 * screen after each change of form, size or order. The first clock gets its Chinese dial before
 * the second is added, because the two filters tell the cards apart by 子 alone. The last
 * comparison follows a restart of the app and a fresh load, so it passes only if the arrangement
 * was kept.
 */
import { expect, test } from 'vitest';
import { openPage, phone, startApp } from '../harness/journey.ts';

test('cards come from the library, are set up each by itself, change places and are found again so', async () => {
  const app = await startApp();
  const page = await openPage({ app, path: '/almanac', ...phone });
  const clocks = page.getByRole('region', { name: '模拟时钟', exact: true });
  const chinese = clocks.filter({ hasText: '子' });
  const press = async (...names: string[]) => {
    for (const name of names) await page.getByRole('button', { name, exact: true }).last().tap();
  };
  const find = async (name: string) => {
    await press('添加小组件');
    await page.getByPlaceholder('搜索组件').fill(name);
  };
  const comparedWithOther = async () => {
    const [own, other] = [
      await chinese.boundingBox(),
      await clocks.filter({ hasNotText: '子' }).boundingBox(),
    ];
    // A card that is not visible has no box; the result is then null, matches neither expectation,
    // and the poll asks again.
    return own && other && { isAbove: own.y < other.y, isWider: own.width > other.width };
  };

  await press('同意并继续');
  // The almanac comes a moment later, and moves what is below it.
  await page.getByText('宜', { exact: true }).waitFor();
  await press('管理卡片');
  await find('模拟');
  await press('添加组件', '关闭组件库', '调整模拟时钟', '卡片设置', '中式', '关闭组件设置');
  await find('模拟');
  await press('下一个尺寸', '添加组件', '关闭组件库');
  await expect.poll(comparedWithOther).toEqual({ isAbove: true, isWider: false });

  await chinese.getByRole('button', { name: '调整模拟时钟' }).tap();
  await page.getByRole('dialog').getByRole('radio', { name: '大号' }).tap();
  await expect.poll(comparedWithOther).toEqual({ isAbove: false, isWider: false });
  await app.restart();
  await page.goto(app.url);
  await expect.poll(comparedWithOther).toEqual({ isAbove: false, isWider: false });
});
