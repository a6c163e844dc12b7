import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { openPage, phone, startApp, tabOpened } from '../harness/journey.ts';

async function openTodos(size = {}): Promise<Page> {
  const page = await openPage({ app: await startApp(), ...size });
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.getByRole('button', { name: '待办', exact: true }).click();
  await tabOpened(page);
  return page;
}

const row = (page: Page, title: string) => page.getByRole('listitem').filter({ hasText: title });

test('todos are typed in a row, dragged to today, and stay when their list is deleted', async () => {
  const page = await openTodos();
  await page.getByRole('radio', { name: '日期' }).check({ force: true });
  const filters = page.getByRole('navigation', { name: '待办筛选' });
  await filters.getByRole('button', { name: /^工作/ }).click();
  const bar = page.getByLabel('＋ 添加任务到清单“工作”，回车即可创建');
  await bar.focus();
  await page.keyboard.type('明天晚上8点开会');
  await page.keyboard.press('Enter');
  await page.keyboard.type('买灯泡');
  await page.keyboard.press('Enter');
  await page.keyboard.type('今天还书');
  await page.keyboard.press('Enter');
  await row(page, '开会').getByText('明天 20:00').waitFor();

  const today = page.getByRole('region', { name: '今天' });
  await row(page, '买灯泡').dragTo(today);
  await today.getByText('买灯泡').waitFor();

  await filters.getByRole('button', { name: '管理工作' }).click();
  await page.getByRole('menuitem', { name: '删除' }).click();
  await page.getByRole('button', { name: '确定' }).click();
  await filters.getByRole('button', { name: '收集箱 7' }).waitFor();
  await page.getByRole('button', { name: '清除' }).waitFor({ state: 'hidden' });
});

test('by keyboard, a list is one stop of Tab, and what was ticked off hands the focus on', async () => {
  const page = await openTodos();
  const bar = page.getByLabel(/^＋ 添加任务/);
  for (const title of ['明天8点甲', '明天9点乙', '明天10点丙'])
    await bar.fill(title).then(() => bar.press('Enter'));
  await row(page, '丙').waitFor();
  const focused = () =>
    page.evaluate(() => {
      const { activeElement: element } = document;
      return `${element?.role || element?.localName} ${element?.ariaLabel ?? element?.textContent}`;
    });
  await bar.press('Shift+Tab');
  await page.keyboard.press('Shift+Tab');
  expect(await focused()).toBe('button 更多操作');

  await page.getByRole('button', { name: '甲', description: '明天 08:00' }).focus();
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('ArrowLeft');
  expect(await focused()).toBe('checkbox 乙');
  await page.keyboard.press('Space');
  await row(page, '乙').waitFor({ state: 'detached' });
  await expect.poll(focused).toBe('button 丙');

  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: '删除' }).click();
  await page.getByRole('button', { name: '删除' }).last().click();
  await row(page, '丙').waitFor({ state: 'detached' });
  await expect.poll(focused).toBe('button 甲');
});

test('a finger swipes a todo aside to complete it, and scrolls otherwise', async () => {
  const page = await openTodos(phone);
  const tip = row(page, '左滑完成或星标');
  await tip.waitFor();
  const devTools = await page.context().newCDPSession(page);
  const { x = 0, y = 0 } = (await tip.boundingBox()) ?? {};
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', left = 0) =>
    devTools.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: type === 'touchEnd' ? [] : [{ x: x + left, y: y + 20 }],
    });
  const swipe = async () => {
    await touch('touchStart', 300);
    for (const left of [280, 240, 200, 160]) await touch('touchMove', left);
    await touch('touchEnd');
  };
  const complete = tip.getByRole('button', { name: '完成', exact: true });
  await swipe();
  await complete.waitFor();
  const other = row(page, '灵活分类').getByRole('button', { name: /灵活分类/ });
  await other.tap();
  await complete.waitFor({ state: 'detached' });
  expect(await page.getByRole('dialog').count()).toBe(0);
  await other.tap();
  await page.getByRole('dialog').waitFor();
  await page.goBack();
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await swipe();
  await complete.tap();
  await tip.waitFor({ state: 'detached' });
});

test('on a phone, going back ends choosing and searching before it leaves the app', async () => {
  const page = await openTodos(phone);
  const search = page.getByRole('textbox', { name: '搜索待办' });
  const bar = page.getByRole('toolbar', { name: '批量管理' });
  await page.getByRole('button', { name: '搜索' }).click();
  await search.waitFor();
  await page.getByRole('button', { name: '更多操作' }).click();
  await page.getByRole('menuitem', { name: '批量管理' }).click();
  await bar.waitFor();
  await page.goBack();
  await bar.waitFor({ state: 'detached' });
  expect(await search.isVisible()).toBe(true);
  await page.goBack();
  await search.waitFor({ state: 'detached' });
  expect(await page.getByText('再按一次退出').count()).toBe(0);
});

test('a search waits for the word that an input method is composing', async () => {
  const page = await openTodos(phone);
  const tip = row(page, '左滑完成或星标');
  await tip.waitFor();
  await page.getByRole('button', { name: '搜索' }).click();
  const search = page.getByRole('textbox', { name: '搜索待办' });
  await search.focus();
  const inputMethod = await page.context().newCDPSession(page);
  await inputMethod.send('Input.imeSetComposition', { text: 'ling', selectionStart: 4, selectionEnd: 4 });
  expect([await search.inputValue(), await tip.isVisible()]).toEqual(['ling', true]);
  await inputMethod.send('Input.insertText', { text: '灵活' });
  await tip.waitFor({ state: 'detached' });
  expect([await search.inputValue(), await row(page, '灵活分类').isVisible()]).toEqual(['灵活', true]);
});

test('a common reminder becomes a todo of the list that is shown', async () => {
  const page = await openTodos();
  const filters = page.getByRole('navigation', { name: '待办筛选' });
  await filters.getByRole('button', { name: /^个人/ }).click();
  await page.getByRole('button', { name: '更多操作', exact: true }).click();
  await page.getByRole('menuitem', { name: '常用提醒' }).click();
  await page.getByRole('button', { name: /^信用卡还款/ }).click();
  await page.getByRole('button', { name: '保存' }).click();
  await row(page, '信用卡还款')
    .getByText(/月\d+日/)
    .waitFor();
});

test('a hint that shows when its page is left is not there again with the page', async () => {
  const page = await openTodos(phone);
  await page.keyboard.press('Tab');
  await page.getByRole('button', { name: '更多操作' }).focus();
  const hint = page.getByRole('tooltip', { name: '更多操作' });
  await hint.waitFor();
  await page.getByRole('button', { name: '日程', exact: true }).tap();
  await page.getByRole('button', { name: '今天' }).waitFor();
  await page.getByRole('button', { name: '待办', exact: true }).tap();
  await page.getByRole('button', { name: '更多操作' }).waitFor();
  await hint.waitFor({ state: 'hidden' });
});

test('at midnight 明天 becomes 今天, in the bar and in the form', async () => {
  const page = await openPage({ app: await startApp(), hasOwnClock: true });
  await page.clock.install({ time: new Date('2027-03-01T23:58:00') });
  await page.reload();
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.getByRole('button', { name: '待办', exact: true }).click();
  await page.getByLabel(/^＋ 添加任务/).fill('明天下午3点开会');
  const date = page.getByRole('button', { name: /^明天 15:00/, includeHidden: true });
  await date.click();
  const time = page.getByRole('button', { name: /^时间，明天/ });
  await time.waitFor();
  await page.clock.runFor(180_000);
  await page.getByRole('button', { name: /^时间，今天/ }).waitFor();
  expect(await date.count()).toBe(0);
});
