import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { openPage, startApp, tabOpened } from '../harness/journey.ts';

/** What has the focus and shows it, after the named part of the page that it lies in. */
const focused = (page: Page) =>
  page.evaluate(() => {
    const control = document.querySelector<HTMLInputElement>(':focus-visible');
    const { width = 0, top = 0, bottom = 0 } = control?.getBoundingClientRect() ?? {};
    if (!control || width === 0 || bottom < 0 || top > innerHeight) return 'nowhere';
    const part = control.parentElement?.closest('[aria-label]:not(ul)')?.ariaLabel;
    const name = control.ariaLabel ?? control.labels?.[0]?.textContent ?? control.textContent;
    return `${part ?? ''} > ${name}`;
  });

test('a day by keyboard alone: the focus is always in sight, and where something was just done', async () => {
  const page = await openPage({ app: await startApp(), width: 1440, hasOwnClock: true });
  await page.clock.install({ time: new Date('2027-01-04T08:00:00') });
  await page.reload();
  const press = async (...keys: string[]) => {
    for (const key of keys) await page.keyboard.press(key);
  };
  const isAt = (place: RegExp) => expect.poll(() => focused(page)).toMatch(place);
  /** Presses a key on and on, as people do, until they are there. */
  const goTo = async (place: RegExp, key = 'Tab') => {
    for (let stops = 0; stops < 60 && !place.test(await focused(page)); stops++) await press(key);
    await isAt(place);
  };
  /** Opens what has the focus. What opens takes that along, and nobody goes on before. */
  const open = async (part: string) => {
    await press('Enter');
    await page.locator(part).and(page.locator(':focus, :has(:focus)')).first().waitFor();
  };
  const hears = (text: string) => page.getByRole('status').getByText(text, { exact: true }).waitFor();
  const openTab = async (name: string, key?: string) => {
    await goTo(new RegExp(`主导航 > ${name}$`), key);
    await press('Enter');
    await tabOpened(page);
  };

  await page.getByRole('button', { name: '同意并继续' }).waitFor();
  await goTo(/同意并继续/);
  await press('Enter');
  await isAt(/主导航/);

  // A new event with its reminder.
  await openTab('日程');
  await press('Alt+n');
  await isAt(/新建 > 日程标题/);
  await page.keyboard.type('每天上午10点站会');
  await goTo(/提醒/);
  await press('Enter');
  await goTo(/准点提醒/);
  await press('Space');
  await goTo(/确定/);
  await press('Enter');
  await isAt(/新建 > .*准点提醒/);
  await press('Control+Enter');
  await isAt(/主导航 > 日程/);
  await hears('已保存，1月4日 周一 10:00 - 11:00 站会');

  // One day of the series becomes an event of its own, in another row.
  await goTo(/当天日程 > 站会/);
  await open('[tabindex="-1"]:has(button:text-is("编辑"), button[aria-label="编辑"])');
  await goTo(/站会 > 编辑/);
  await open('[role=dialog]');
  await goTo(/日程标题/);
  await press('Control+a');
  await page.keyboard.type('晨会');
  await press('Enter');
  await goTo(/仅编辑当前日程/);
  await press('Enter');
  await isAt(/当天日程 > 晨会/);

  // Ticked, a todo leaves its list.
  await openTab('待办');
  await press('Alt+n');
  await isAt(/新建 > /);
  await page.keyboard.type('买菜');
  await press('Control+Enter');
  await isAt(/主导航 > 待办/);
  await goTo(/优先级 > .*欢迎/);
  await goTo(/无优先级 > 买菜/, 'ArrowDown');
  await press('ArrowLeft', 'Space');
  await isAt(/低优先级 > /);
  await hears('已完成，买菜');

  await openTab('便签', 'Shift+Tab');
  await press('Alt+n');
  await isAt(/便签内容/);
  await page.keyboard.type('读书笔记');
  await press('Escape', 'Tab');
  await isAt(/> (?!便签内容)/);

  // The first tracker takes the place of the templates.
  await openTab('追踪', 'Shift+Tab');
  await goTo(/> 早起打卡/);
  await press('Enter');
  await isAt(/新建追踪记录 > 名称/);
  await press('Control+Enter');
  await isAt(/> 新建追踪/);

  await openTab('日程', 'Shift+Tab');
  await press('Control+f');
  await isAt(/搜索标题/);
  await page.keyboard.type('晨会');
  await press('Enter');
  await goTo(/搜索日程 > 晨会/);
  await press('Enter');
  await isAt(/> 日程$/);
  await press('Escape');
  await isAt(/搜索日程 > 晨会/);
  await page.getByRole('dialog', { name: '日程', exact: true }).waitFor({ state: 'detached' });
  await press('Escape');
  await isAt(/主导航 > 日程/);

  await goTo(/主导航 > 设置/);
  await press('Enter');
  await goTo(/设置 > 软件设置/);
  await goTo(/设置 > 外观设置/, 'ArrowDown');
  await press('Enter', 'Escape');
  await isAt(/主导航 > 设置/);
});
