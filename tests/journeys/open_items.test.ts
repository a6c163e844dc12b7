/*
 * Checks how an item opens on a wide window and on a phone, and what is left after it closes. Both
 * tests start from openCalendar, which stores two items of today that differ only in place and
 * hour, and both open the later one.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { SystemClock } from '../../src/base/time/clock.ts';
import { CalendarEvent } from '../../src/events/model/calendar_event.ts';
import { addEvents } from '../harness/add_events.ts';
import { openPage, phone, startApp, tabOpened } from '../harness/journey.ts';

/** Opens a calendar with two items of the same name: what is opened is known by its id. */
async function openCalendar(size = {}): Promise<Page> {
  const app = await startApp();
  const { today } = new SystemClock();
  // The index gives the hour: '三楼' starts at 9:00 and '二楼' at 10:00. They are stored before the
  // page opens, so it finds them when it loads.
  await addEvents(
    app.dataDir,
    ['三楼', '二楼'].map(
      (location, hour) =>
        new CalendarEvent({ title: '例会', location, start: today.with({ hour: 9 + hour }) }),
    ),
  );
  const page = await openPage({ app, ...size });
  await page.getByRole('button', { name: '同意并继续' }).click();
  return page;
}

test('an item is read beside the month, and the list comes back as it was left', async () => {
  const page = await openCalendar({ width: 1440 });
  const pressed = page.getByRole('button', { name: '例会' }).filter({ hasText: '二楼' });
  await pressed.click();
  const item = page.getByRole('article', { name: '例会' });
  expect(await item.innerText()).toContain('二楼');
  expect(await pressed.isVisible()).toBe(false);
  await page.keyboard.press('Escape');
  // Escape has to bring back the list and also put the focus on the very row that was pressed, so
  // that someone using the keyboard can go on from there.
  await expect.poll(() => pressed.evaluate(row => row === document.activeElement)).toBe(true);
});

test('on a phone it lies over the page, and going back closes it alone', async () => {
  const page = await openCalendar(phone);
  await page.getByRole('button', { name: '日程', exact: true }).tap();
  await tabOpened(page);
  await page.getByRole('button', { name: '例会' }).filter({ hasText: '二楼' }).tap();
  const item = page.getByRole('dialog').getByRole('article', { name: '例会' });
  expect(await item.innerText()).toContain('二楼');
  await page.goBack();
  await item.waitFor({ state: 'hidden' });
  // One selected day is still there, so going back closed the item and did not leave the calendar
  // under it.
  expect(await page.getByRole('gridcell', { selected: true }).count()).toBe(1);
});
