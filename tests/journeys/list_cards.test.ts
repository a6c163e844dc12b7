import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { openPage, openScreen, phone, startApp } from '../harness/journey.ts';

/** Rows that are cut, or that answer the keyboard though nobody sees them, or do not though one does. */
function findFaults(page: Page): Promise<string[]> {
  return page.evaluate(() =>
    [...document.querySelectorAll('section ul')].flatMap(list => {
      const room = list.getBoundingClientRect();
      return [...list.children].flatMap(row => {
        const { left, top, bottom } = row.getBoundingClientRect();
        const isOutside = left >= room.right || top >= room.bottom;
        const isCut = !isOutside && (bottom > room.bottom + 1 || row.scrollHeight > row.clientHeight + 1);
        const isInert = row.matches('[inert]');
        const name = `${list.closest('section')?.ariaLabel}, ${Math.round(room.width)} wide: ${row.textContent}`;
        return isCut || isInert !== isOutside ? [`${name}, cut: ${isCut}, inert: ${isInert}`] : [];
      });
    }),
  );
}

test('cards show whole rows only, however large the texts are', async () => {
  const page = await openScreen('cards/主页 长标题 列表', phone);
  for (const view of ['主页 长标题 列表', '主页 长标题 日子', '主页 列表', '主页 日子']) {
    await page.goto(new URL(`/gallery/cards/${view}`, page.url()).href);
    await page.locator('section li').first().waitFor();
    for (const percent of [100, 150]) {
      await page.evaluate(
        size => document.documentElement.style.setProperty('font-size', size),
        `${percent}%`,
      );
      await expect.poll(() => findFaults(page), { message: `${view}, ${percent} %` }).toEqual([]);
    }
  }
});

test('a todo that is ticked leaves its card at once, and is back in its place when that is taken back', async () => {
  const page = await openPage({ app: await startApp() });
  await page.getByRole('button', { name: '同意并继续' }).click();
  const goTo = (name: string) => page.getByRole('button', { name, exact: true }).click();
  // A new user finds the first todos there.
  await goTo('待办');
  await page.getByRole('main').getByRole('checkbox').first().waitFor();
  await goTo('我的主页');
  const rows = page.getByRole('region', { name: '待办聚焦' }).getByRole('listitem');
  await rows.first().waitFor();
  const before = await rows.allInnerTexts();

  await rows.nth(1).getByRole('checkbox').focus();
  await page.keyboard.press('Space');
  await expect.poll(() => rows.nth(1).innerText()).toBe(before[2]);
  await goTo('待办');
  await page.getByRole('button', { name: /^已完成/ }).click();
  await page.getByRole('main').getByRole('checkbox', { checked: true }).click();
  await goTo('我的主页');
  await expect.poll(() => rows.allInnerTexts()).toEqual(before);
});

test('a card of lessons is as high with long names, so that nothing below it moves when a lesson is over', async () => {
  const page = await openScreen('cards/月历 列表', phone);
  const heights = async (view: string) => {
    await page.goto(new URL(`/gallery/cards/${view}`, page.url()).href);
    const cards = page.getByRole('region', { name: '课程表' });
    await cards.last().getByText('高等数学').first().waitFor();
    return cards.evaluateAll(all => all.slice(0, 2).map(card => card.clientHeight));
  };
  expect(await heights('月历 长标题 列表')).toEqual(await heights('月历 列表'));
});
