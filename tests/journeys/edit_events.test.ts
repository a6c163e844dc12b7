/*
 * Creates and edits events through the form of the calendar, once as a weekly series in a wide
 * window and once as an unsaved draft on a phone. The clock of the page stands at 30 December
 * 2026, so that dates and titles written without a year lead to January 2027. Helpers pick a day
 * in the small calendar of the sidebar and work on the list of that day, which requires the
 * sidebar to show January already.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { openPage, phone, startApp } from '../harness/journey.ts';

const newYear = new Date('2026-12-30T10:00:00');

/** Opens the calendar while the clock of the page stands at the end of 2026. */
async function openCalendar(app: Awaited<ReturnType<typeof startApp>>, size = {}): Promise<Page> {
  const page = await openPage({ app, hasOwnClock: true, ...size });
  await page.clock.install({ time: newYear });
  // The clock is installed when the page is already open. Loading it again lets its code start
  // with the new time.
  await page.reload();
  return page;
}

const sidebar = (page: Page) => page.getByRole('complementary', { name: '日历侧栏' });
const title = (page: Page) => page.getByLabel('日程标题');

/** What the calendar shows on a day of January. */
async function itemsOn(page: Page, day: number) {
  const january = sidebar(page).getByRole('grid', { name: '2027年1月' });
  // The 日 after the number keeps day 1 from matching 11 as well.
  await january.getByRole('button', { name: new RegExp(`^2027年1月${day}日`) }).click();
  const list = page.getByRole('region', { name: '当天日程' });
  // Waits until the list belongs to the chosen day; otherwise the items of the day before could be
  // read.
  await list.getByText(`2027年1月${day}日`).waitFor();
  return list.getByRole('listitem');
}

/** Gives the event of that day another title, for the days of the answer. */
async function rename(page: Page, day: number, text: string, answer: string): Promise<void> {
  // Works only for a day with a single button in its list, as a click on several matches fails.
  await (await itemsOn(page, day)).getByRole('button').click();
  await page.getByRole('button', { name: '编辑', exact: true }).click();
  await title(page).fill(text);
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: answer }).click();
  await page.getByRole('dialog').waitFor({ state: 'hidden' });
}

test('a series is created, changed for one day, from a day on and as a whole, and is so after a restart', async () => {
  const app = await startApp();
  const page = await openCalendar(app, { width: 1440 });
  await page.getByRole('button', { name: '同意并继续' }).click();
  // The form is not there at once: nobody waits for it.
  await page.getByRole('button', { name: '新建日程' }).click({ noWaitAfter: true });
  await page.keyboard.type('OKR 2');
  await expect.poll(() => title(page).inputValue()).toBe('OKR 2');
  // The form reads the rule from the title: every Monday at 10, so the first one is 4 January.
  await title(page).fill('每周一上午10点周会');
  await page.keyboard.press('Enter');
  await page.getByRole('dialog').waitFor({ state: 'hidden' });

  await sidebar(page).getByRole('button', { name: '下个月' }).click();
  // The order matters. The 11th gets a title of its own, the 18th splits off the rest, and the
  // change of the whole series comes last, when only the 4th is left for it.
  await rename(page, 11, '晨会', '仅编辑当前日程');
  await rename(page, 18, '例会', '编辑当前及以后所有日程');
  await rename(page, 4, '部门会', '编辑整个系列');

  await app.restart();
  await page.goto(app.url);
  await sidebar(page).getByRole('button', { name: '下个月' }).click();
  const titles: string[] = [];
  for (const day of [4, 11, 18, 25]) {
    // The first line of an item is its title.
    titles.push(...(await (await itemsOn(page, day)).allInnerTexts()).map(text => text.split('\n')[0] ?? ''));
  }
  expect(titles).toEqual(['部门会', '晨会', '例会', '例会']);
});

test('what was not saved is there again after going back, and later offered until somebody goes on with it', async () => {
  const page = await openCalendar(await startApp(), phone);
  await page.getByRole('button', { name: '同意并继续' }).tap();
  await page.getByRole('button', { name: '日程', exact: true }).tap();
  const create = page.getByRole('button', { name: '新建', exact: true });
  const goOn = page.getByRole('button', { name: '继续编辑' });
  await create.tap();
  await title(page).fill('家长会');
  await page.goBack();
  await goOn.tap();
  await expect.poll(() => title(page).inputValue()).toBe('家长会');

  await page.getByLabel('描述').fill('带户口本');
  // Loading again discards what the page holds in memory, so the draft has to come from storage.
  await page.reload();
  await create.tap();
  await page.getByText('上次没有保存：家长会').waitFor();
  await goOn.tap();
  await expect.poll(() => page.getByLabel('描述').inputValue()).toBe('带户口本');
  // Nothing is focused here by the test: the cursor has to stand at the end of the title by
  // itself.
  await page.keyboard.type('二');
  expect(await title(page).inputValue()).toBe('家长会二');
  expect(await page.getByText('上次没有保存').isVisible()).toBe(false);

  await title(page).fill('1月15日体检');
  await page.getByRole('button', { name: '保存' }).tap();
  await page.getByRole('button', { name: '查看' }).tap();
  await page.getByText('体检').first().waitFor();
});
