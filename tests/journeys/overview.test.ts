/*
 * Tries the board of cards on the home page: typing a plan, following a day to the calendar, and
 * rearranging the cards. startWith prepares an app that opens on the board without its
 * introduction, and openInJanuary gives the page a fixed time, so that dates and hours in the
 * tests hold on any day. What should last is checked after the window is resized, after a change
 * of tab, or after a restart.
 */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import type { RunningApp } from '../harness/app.ts';
import { openPage, startApp, tabOpened } from '../harness/journey.ts';

/**
 * The preferences are written whole and then read by the restarted app. Those of the caller come
 * last, so they win over the known ones.
 */
async function startWith(preferences: object) {
  const app = await startApp();
  const known = { policiesAccepted: true, onboarding_shown_v1: true };
  await writeFile(join(app.dataDir, 'preferences.json'), JSON.stringify({ ...known, ...preferences }));
  await app.restart();
  return app;
}

type Place = Pick<Page, 'getByRole'>;
const button = (place: Place, name: string) => place.getByRole('button', { name, exact: true });
const cardOf = (place: Place, name: string) => place.getByRole('region', { name, exact: true });

/** Notes in which cards something changes from now on. */
function changedCards(page: Page) {
  // The handle keeps the returned function alive in the page, where the set goes on filling until
  // the test calls it. Text nodes have no closest, so their parent is asked. Changes of attributes
  // alone are not noted.
  return page.evaluateHandle(() => {
    const changed = new Set<string>();
    const observer = new MutationObserver(changes => {
      for (const { target } of changes) {
        const card = (target instanceof Element ? target : target.parentElement)?.closest('section');
        if (card?.ariaLabel) changed.add(card.ariaLabel);
      }
    });
    observer.observe(document.body, { subtree: true, childList: true, characterData: true });
    return () => [...changed];
  });
}

async function openInJanuary(app: RunningApp): Promise<Page> {
  const page = await openPage({ app, hasOwnClock: true });
  await page.clock.install({ time: '2027-01-06T10:00:00' });
  await page.reload();
  return page;
}

test('a typed plan outlasts its form, and is then seen on the cards that show it, and on no other', async () => {
  const page = await openInJanuary(await startWith({ homeTabMode: 'overview' }));
  const field = page.getByPlaceholder('记下一个安排');
  await field.fill('今天下午三点开会');
  await page.getByRole('radio', { name: '待办' }).click();
  await field.press('Enter');
  await page.getByRole('dialog').waitFor();
  await page.keyboard.press('Escape');
  await page.getByRole('dialog').waitFor({ state: 'hidden' });
  // The form was closed without saving, so the words have to be in the field still, even in the
  // layout of a narrow window.
  await page.setViewportSize({ width: 500, height: 800 });
  expect(await field.inputValue()).toBe('今天下午三点开会');
  // On this page the field is the way to a new item.
  expect(await button(page, '新建').count()).toBe(0);

  await page.setViewportSize({ width: 1280, height: 800 });
  await button(page, '打开编辑器').click();
  // Watching begins once the editor is open and before it is saved, so the list holds only what
  // saving and ticking off change.
  const changed = await changedCards(page);
  await button(page.getByRole('dialog'), '保存').click();
  // '下午三点' was read as 15:00, and the chosen radio made it a '待办'. At the fixed time of 10:00 it
  // is still to come.
  await cardOf(page, '近期事件').getByText('15:00 · 待办').waitFor();
  expect(await field.inputValue()).toBe('');
  await cardOf(page, '待办聚焦').getByRole('checkbox').click();
  await cardOf(page, '待办聚焦').getByText('待办都处理好了').waitFor();
  expect((await changed.evaluate(read => read())).toSorted()).toEqual(['待办聚焦', '日历', '近期事件']);

  await field.press('Control+f');
  await page.getByRole('textbox', { name: '搜索标题、描述、地点' }).waitFor();
});

test('a day leads to the calendar right after the start, and the board is found again as it was left', async () => {
  const app = await startWith({ homeTabMode: 'overview' });
  const page = await openInJanuary(app);
  const tabs = page.getByRole('navigation', { name: '主导航' });
  // '大寒' falls on January 20 in 2027, so pressing its name chooses that day, and the calendar has
  // to open there.
  await cardOf(page, '日历').getByText('大寒').click();
  await cardOf(page, '日历').hover();
  await button(page, '查看日历').click();
  await page
    .getByRole('gridcell', { name: /1月20日/, selected: true })
    .first()
    .waitFor();

  await button(tabs, '我的主页').click();
  await tabOpened(page);
  await page.keyboard.press('Alt+e');
  await button(page, '移除近期事件').click();
  await button(page, '撤销').waitFor();
  await button(tabs, '日程').click();
  await button(tabs, '我的主页').click();
  // Leaving the tab ends the offer to undo, but the board is still being edited: the next step
  // finds the button for adjusting a card without another Alt+e.
  expect(await button(page, '撤销').count()).toBe(0);
  await button(page, '调整待办聚焦').click();
  await page.getByRole('menuitem', { name: '移到最前' }).click();
  await page.keyboard.press('Escape');
  await button(page, '编辑').waitFor();

  await app.restart();
  await page.goto(app.url);
  const [first, next] = [cardOf(page, '待办聚焦'), cardOf(page, '日历')];
  await first.waitFor();
  // The moved card has to lie left of the calendar. If either has no box, the comparison fails as
  // well.
  expect((await first.boundingBox())?.x).toBeLessThan((await next.boundingBox())?.x ?? 0);
  expect(await cardOf(page, '近期事件').count()).toBe(0);
});
