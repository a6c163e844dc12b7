/*
 * Checks that pages keep their scroll positions and chosen days when they are left or the window
 * changes its size, and that nothing gets a scrollbar below. lookAround takes a picture of the
 * state as plain data, and comeToRest returns it once two looks agree. The tests store such a
 * picture, go elsewhere or resize, and poll until the same one is back.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { openPage, startApp } from '../harness/journey.ts';

/** What is scrolled in the page, and the chosen days. */
function lookAround() {
  // Runs in the browser, so it can use nothing from this module. A clientHeight of 0 leaves out
  // what is not laid out, such as the contents of a hidden page.
  const shown = [...document.querySelectorAll('main *')].filter(({ clientHeight }) => clientHeight > 0);
  return {
    places: shown
      .filter(({ scrollTop, scrollLeft }) => scrollTop + scrollLeft > 0)
      .map(({ className, scrollTop, scrollLeft }) => `${className} ${scrollTop} ${scrollLeft}`),
    days: shown.filter(day => day.ariaSelected === 'true').map(({ ariaLabel }) => ariaLabel),
  };
}

/** What has a scrollbar below, in the page and in dialogs. */
function findSideways() {
  // What is left of the height without the contents and both borders is the scrollbar. A box of
  // 200 with borders of 1 and a clientHeight of 183 leaves 200 - 183 - 2 = 15, which is more than
  // 5.
  return [...document.querySelectorAll<HTMLElement>('html, body *')]
    .filter(({ offsetHeight, clientHeight, clientTop }) => offsetHeight - clientHeight - 2 * clientTop > 5)
    .filter(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth)
    .map(({ className }) => className);
}

const press = (page: Page, name: string) =>
  page.getByRole('navigation').first().getByRole('button', { name, exact: true }).click();

const scrollDown = (page: Page, distance: number) =>
  page.evaluate(distance => {
    for (const list of document.querySelectorAll('main *')) {
      // The browser stops at the end of a list, so a large distance such as 5000 means all the way
      // down.
      if (/auto|scroll/.test(getComputedStyle(list).overflowY)) list.scrollTop += distance;
    }
  }, distance);

/** Waits until nothing moves or comes any more. */
async function comeToRest(page: Page) {
  // No look gives an empty string, so the first one never counts as rest and at least two are
  // taken. The number of elements is compared as well, because contents can arrive without
  // scrolling anything.
  let last = '';
  const hasRested = async () => {
    const before = last;
    const count = await page.locator('main *').count();
    last = JSON.stringify([count, await page.evaluate(lookAround)]);
    return last === before;
  };
  await expect.poll(hasRested, { interval: 200 }).toBe(true);
  return page.evaluate(lookAround);
}

test('pages stay as they were left, and none scrolls sideways', async () => {
  const app = await startApp({ demo: true });
  const page = await openPage({ app, width: 1366, height: 650 });
  await page.getByRole('button', { name: '同意并继续' }).click();
  const tabs = ['我的主页', '月历', '日程', '待办', '便签', '追踪'];
  const left = new Map<string, object>();
  // Some tabs fetch what they show.
  for (const name of tabs) {
    await press(page, name);
    await comeToRest(page);
  }
  // The second round scrolls each page and notes what it looks like, now that the first has let it
  // load.
  for (const name of tabs) {
    await press(page, name);
    await comeToRest(page);
    await scrollDown(page, 90);
    left.set(name, await comeToRest(page));
    expect(await page.evaluate(findSideways), name).toEqual([]);
  }
  // Enters and leaves the pages once more without waiting, so that a hasty visit must not lose a
  // position either.
  for (const name of tabs) await press(page, name);
  for (const name of tabs) {
    await press(page, name);
    await expect.poll(() => page.evaluate(lookAround), { message: name }).toEqual(left.get(name));
  }

  for (const name of ['搜索追踪', 'Corvi助手', '工具箱', '设置']) {
    await press(page, name);
    const dialog = page.getByRole('dialog').first();
    await dialog.waitFor();
    const sections = name === '设置' ? await dialog.getByRole('navigation').getByRole('button').all() : [];
    // The null stands for the dialog as it opens; only the settings have sections to click through
    // after that.
    for (const section of [null, ...sections]) {
      await section?.click();
      await comeToRest(page);
      // A soft expectation lets the loop go on, so one run names each section that fails.
      expect.soft(await page.evaluate(findSideways), `${name} ${await section?.textContent()}`).toEqual([]);
    }
    await page.keyboard.press('Escape');
    await dialog.waitFor({ state: 'hidden' });
  }
});

test('a window that is maximised for a while shows the same again', async () => {
  const app = await startApp({ demo: true });
  // A laptop that shows all a quarter larger: it keeps the rail, and the month beside its cards.
  const size = { width: 1093, height: 520 };
  const page = await openPage({ app, ...size });
  await page.getByRole('button', { name: '同意并继续' }).click();
  for (const [tab, view] of [['月历'], ['日程', '日'], ['日程', '3日'], ['日程', '周']] as const) {
    await press(page, tab);
    if (view) await page.getByRole('radio', { name: view, exact: true }).click();
    await comeToRest(page);
    await scrollDown(page, 5000);
    const left = await comeToRest(page);
    await page.setViewportSize({ width: 1920, height: 1400 });
    // If the large window looked the same, coming back to the old picture would prove nothing.
    expect(await comeToRest(page)).not.toEqual(left);
    await page.setViewportSize(size);
    await expect.poll(() => page.evaluate(lookAround), { message: view ?? tab }).toEqual(left);
  }
});

test('the board has no empty room to scroll to when the window has changed behind another page', async () => {
  const page = await openPage({ app: await startApp({ demo: true }), width: 1280, height: 650 });
  await page.emulateMedia({ reducedMotion: 'no-preference' });
  await page.getByRole('button', { name: '同意并继续' }).click();
  await press(page, '我的主页');
  await comeToRest(page);
  for (const width of [700, 1280]) {
    await press(page, '待办');
    await comeToRest(page);
    await page.setViewportSize({ width, height: 650 });
    await press(page, '我的主页');
    await comeToRest(page);
    expect(await page.evaluate(findSideways)).toEqual([]);
    await scrollDown(page, 5000);
    const lowest = () =>
      page.evaluate(() =>
        Math.max(
          ...[...document.querySelectorAll('[data-card]')].map(card => card.getBoundingClientRect().bottom),
        ),
      );
    // With the board scrolled to its end, the lowest card must reach below 550 of the window's 650
    // pixels, so less than 100 stay empty under it. Without cards the maximum is -Infinity, which
    // fails too.
    expect(await lowest()).toBeGreaterThan(550);
  }
});
