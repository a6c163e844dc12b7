import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { DateTime } from '../../src/base/time/date_time.ts';
import { RecurrenceRule } from '../../src/calendar_core/recurrence/recurrence_rule.ts';
import { CalendarEvent } from '../../src/events/model/calendar_event.ts';
import { addEvents } from '../harness/add_events.ts';
import { openPage, phone, startApp } from '../harness/journey.ts';

const march = (day: number, hour = 0) => DateTime.wall(2027, 3, day, hour);
const meeting = new CalendarEvent({
  ...{ title: '晨会', start: march(1, 9), end: march(1, 10), categoryId: 'default_category_personal' },
  recurrence: new RecurrenceRule({ frequency: 'weekly', count: 4 }),
});

/** A month with its items on the 1st of March 2027. */
async function openMarch(size = {}): Promise<Page> {
  const app = await startApp();
  await addEvents(app.dataDir, [meeting]);
  const page = await openPage({ app, ...size });
  await page.clock.install({ time: new Date('2027-03-01T10:00:00') });
  await page.reload();
  await page.getByRole('button', { name: '同意并继续' }).click();
  return page;
}

const bar = (page: Page, day: number) => page.locator(`main li[aria-label*="3月${day}日"]`);

async function shownDays(page: Page): Promise<readonly string[]> {
  const labels = await page
    .locator('main li[data-item]')
    .evaluateAll(bars => bars.map(item => item.ariaLabel));
  return labels.map(label => label?.match(/3月(\d+)日/)?.[1] ?? '');
}

async function choose(page: Page, ...names: readonly string[]): Promise<void> {
  for (const name of names)
    await page
      .getByRole('menuitem', { name })
      .or(page.getByRole('button', { name, exact: true }))
      .click();
}

test('the second button deletes one day, passes over it, and moves all to another calendar', async () => {
  const page = await openMarch({ width: 1400 });
  await bar(page, 8).click({ button: 'right' });
  await page.screenshot({ path: '/tmp/im/menu.png' });
  await choose(page, '删除');
  await page.screenshot({ path: '/tmp/im/scope.png' });
  await choose(page, '仅删除当前日程');
  await page.screenshot({ path: '/tmp/im/confirm.png' });
  await choose(page, '删除');
  await expect.poll(() => shownDays(page)).toEqual(['1', '15', '22']);
  await page.screenshot({ path: '/tmp/im/deleted.png' });

  await bar(page, 15).click({ button: 'right' });
  await choose(page, '前往上一个重复');
  await page.screenshot({ path: '/tmp/im/lit.png' });

  await bar(page, 22).click({ button: 'right' });
  await choose(page, '移动');
  await page.screenshot({ path: '/tmp/im/move.png' });
  await page.getByRole('radio', { name: '工作' }).click();
  await choose(page, '确定');
  await page.screenshot({ path: '/tmp/im/moved.png' });
  await bar(page, 22).click({ button: 'right' });
  await choose(page, '设置日期…');
  await page.screenshot({ path: '/tmp/im/date.png' });
});

test('on a phone a long press on a row opens the menu', async () => {
  const page = await openMarch(phone);
  await page.getByRole('button', { name: '日程', exact: true }).tap();
  const row = page.getByRole('button', { name: '晨会' });
  const box = await row.boundingBox();
  const devTools = await page.context().newCDPSession(page);
  const place = { x: (box?.x ?? 0) + 60, y: (box?.y ?? 0) + 10 };
  await devTools.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [place] });
  await page.getByRole('menuitem', { name: '删除' }).waitFor();
  await devTools.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  await page.waitForTimeout(400);
  await page.screenshot({ path: '/tmp/im/phone.png' });
  await page.getByRole('menuitem', { name: '删除' }).tap();
  await page.screenshot({ path: '/tmp/im/phone_scope.png' });
});
