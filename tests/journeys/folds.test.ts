/*
 * Emulates screens with a fold or a camera cutout through the browser's protocol and measures
 * where the page puts its parts. The first test goes through the pages with an upright fold, opens
 * a form there, flattens the window and then folds it across. What was typed, and the chosen day,
 * have to outlast these changes. Most checks poll, because the page needs a moment to arrange
 * itself anew.
 */
import type { Locator, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { openPage, startApp } from '../harness/journey.ts';

interface Fold {
  readonly orientation: 'vertical' | 'horizontal';
  readonly offset: number;
  readonly maskLength: number;
}

const window = { width: 1114, height: 720 };
/**
 * Splits the 1114 pixels into 540 on the left, 34 of fold and 540 on the right.
 */
const fold: Fold = { orientation: 'vertical', offset: 540, maskLength: 34 };
const upright = { width: 720, height: 800 };

/** What somebody might read or press under the fold of the screen. */
function namesUnderFold(page: Page): Promise<readonly string[]> {
  // Looks at 90 points, 8 pixels apart, down the middle of the fold at x = 557. A point counts if
  // it lies in something to read or press, and plain background gives nothing. An input has no
  // text but still adds an empty string, so it is found as well. The numbers are handed over
  // because the function runs in the page and cannot see these constants.
  return page.evaluate(
    ({ x, height }) =>
      Array.from({ length: height / 8 }, (_, row) => document.elementFromPoint(x, 8 * row))
        .map(element => element?.closest('li, article, button, input, [role=gridcell]'))
        .flatMap(element => element?.textContent ?? []),
    { x: fold.offset + fold.maskLength / 2, height: window.height },
  );
}

test('a page lies on both sides of a fold, and what was begun there goes on when the window is flat', async () => {
  const page = await openPage({ app: await startApp(), hasOwnClock: true, ...window });
  await page.clock.install({ time: '2027-01-06T10:00:00' });
  await page.reload();
  const tools = await page.context().newCDPSession(page);
  // Replaces all the measures at once. Without a fold the property is left out, which makes the
  // window flat again.
  const bend = (displayFeature?: Fold, size = window) =>
    tools.send('Emulation.setDeviceMetricsOverride', {
      ...{ ...size, deviceScaleFactor: 1, mobile: false },
      ...(displayFeature && { displayFeature }),
    });
  await bend(fold);
  await page.getByRole('button', { name: '同意并继续' }).click();
  const tabs = page.getByRole('navigation', { name: '主导航' });
  for (const name of ['待办', '便签', '我的主页', '月历']) {
    await tabs.getByRole('button', { name, exact: true }).click();
    // The name is polled along with the result so that a failure tells which page it was.
    await expect.poll(async () => [name, await namesUnderFold(page)]).toEqual([name, []]);
  }

  await tabs.getByRole('button', { name: '待办', exact: true }).click();
  await page.getByRole('radio', { name: '看板' }).click({ force: true });
  await expect.poll(() => namesUnderFold(page)).toEqual([]);
  // A single column has one side; the other shows today.
  await page.getByRole('button', { name: '放大聚焦当前分组' }).first().click();
  await page.getByText('2027年1月6日').filter({ visible: true }).waitFor();
  await expect.poll(() => namesUnderFold(page)).toEqual([]);
  await tabs.getByRole('button', { name: '日程', exact: true }).click();
  await page.getByRole('button', { name: /^切换视图/ }).click();
  await page.getByRole('menuitemradio', { name: '周' }).click();
  const sunday = page.getByRole('gridcell', { name: /^2027年1月10日/ }).filter({ visible: true });
  // 10 January is a Sunday, the last column of the week. It has to begin to the right of the fold,
  // so the week goes across both sides.
  await expect.poll(async () => (await sunday.boundingBox())?.x).toBeGreaterThan(fold.offset);
  expect(await namesUnderFold(page)).toEqual([]);
  await tabs.getByRole('button', { name: '月历', exact: true }).click();

  await page
    .getByRole('gridcell', { name: /^2027年1月20日/ })
    .first()
    .click();
  await page.getByRole('button', { name: '新建日程' }).first().click();
  const title = page.getByRole('textbox', { name: '日程标题' });
  await title.fill('买票');
  expect((await title.boundingBox())?.x).toBeGreaterThan(fold.offset);
  await bend();
  // The media query tells when the page has noticed the flat window; the title is compared only
  // then.
  await page.waitForFunction(() => matchMedia('(horizontal-viewport-segments: 1)').matches);
  expect(await title.inputValue()).toBe('买票');
  await page.keyboard.press('Escape');
  await page
    .getByRole('gridcell', { name: /^2027年1月20日/, selected: true })
    .first()
    .waitFor();

  await bend(undefined, upright);
  const topOf = async (place: Locator) => (await place.first().boundingBox())?.y ?? 0;
  const day = page.getByRole('gridcell', { name: /^2027年1月20日/ });
  const card = page.getByText('当日日程');
  await page.mouse.move(400, 600);
  await page.mouse.wheel(0, 700);
  // The card has to be scrolled out above the window first, or its return below would prove
  // nothing.
  await expect.poll(() => topOf(card)).toBeLessThan(0);
  const middle = 400;
  await bend({ orientation: 'horizontal', offset: middle, maskLength: 34 }, upright);
  // With the fold across at 400, the day has to lie below the top edge and the card has to begin
  // in the upper half. Both must hold at the same moment.
  await expect.poll(async () => [(await topOf(day)) > 0, (await topOf(card)) < middle]).toEqual([true, true]);
});

test('a phone on its side has its tabs where the camera is', async () => {
  const page = await openPage({ app: await startApp(), width: 844, height: 390, hasTouch: true });
  await page.getByRole('button', { name: '同意并继续' }).click();
  const tools = await page.context().newCDPSession(page);
  // Sets how much the camera takes at the left and right edge, then gives the left edge of the
  // tabs and the left edge and width of the page. The window is 844 wide: 100 for the side with
  // the tabs leave 744, whichever side that is.
  const edges = async (left: number, right: number) => {
    await tools.send('Emulation.setSafeAreaInsetsOverride', { insets: { left, right } });
    const tabs = await page.getByRole('navigation', { name: '主导航' }).boundingBox();
    const main = await page.getByRole('main').boundingBox();
    return [tabs?.x, main?.x, main?.width];
  };
  expect(await edges(44, 0)).toEqual([0, 100, 744]);
  expect(await edges(0, 44)).toEqual([744, 0, 744]);
});
