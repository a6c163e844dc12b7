/*
 * Scrolls a list of 600 events a hundred days down and checks that it keeps its place to the pixel
 * after a deletion and after a visit to another tab. A narrower window must still show the same
 * event, and only the button for today leads back to the start.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../src/base/time/date_time.ts';
import { CalendarEvent } from '../../src/events/model/calendar_event.ts';
import { addEvents } from '../harness/add_events.ts';
import { openPage, phone, startApp } from '../harness/journey.ts';

test('a list that was scrolled far stays there when something changes or it was hidden, until today is asked for', async () => {
  const app = await startApp();
  const events = Array.from({ length: 600 }, (_, number) => {
    // Three events fall on each day, at 9, 10 and 11. Number 301 gives day 1 + 100 of March, which
    // is 9 June, at 10.
    const start = DateTime.wall(2027, 3, 1 + Math.floor(number / 3), 9 + (number % 3));
    return new CalendarEvent({ title: `会议 ${number}`, start, end: start });
  });
  await addEvents(app.dataDir, events);
  const page = await openPage({ app, hasOwnClock: true });
  await page.clock.install({ time: new Date('2027-03-01T10:00:00') });
  await page.reload();
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.getByRole('radio', { name: '日程', exact: true }).click();

  const card = (number: number) => page.getByRole('listitem').filter({ hasText: `会议 ${number}` });
  const chosen = page.getByRole('gridcell', { selected: true }).last();
  // The wheel turns what lies under the mouse, so the mouse has to be over the list first.
  await card(0).hover();
  // The wheel turns past a hundred days, and past the first item of the next one.
  await page.mouse.wheel(0, 100 * (44 + 3 * 64) + 64);
  await page
    .getByRole('gridcell', { name: /2027年6月9日/ })
    .last()
    .waitFor();
  // Event 302 stands below 301 on the same day, so deleting it must not move 301.
  const place = await card(301).boundingBox();
  await card(302).click({ button: 'right' });
  await page.getByRole('menuitem', { name: '删除' }).click();
  await page.getByRole('button', { name: '删除', exact: true }).click();
  await card(302).waitFor({ state: 'detached' });
  expect(await card(301).boundingBox()).toEqual(place);

  const tab = (name: string) => page.getByRole('navigation').getByRole('button', { name, exact: true });
  await tab('待办').click();
  await tab('日程').click();
  await expect.poll(() => card(301).boundingBox()).toEqual(place);
  await page.setViewportSize(phone);
  await card(301).waitFor();
  await page.getByRole('button', { name: '回到今天' }).click();
  await card(0).waitFor();
  expect(await chosen.getAttribute('aria-current')).toBe('date');
});
