import { expect, test } from 'vitest';
import { SystemClock } from '../../src/base/time/clock.ts';
import { CalendarEvent } from '../../src/events/model/calendar_event.ts';
import { addEvents } from '../harness/add_events.ts';
import { openPage, startApp } from '../harness/journey.ts';

const { today } = new SystemClock();
const nameOf = ({ year, month }: { year: number; month: number }) => `${year}年${month}月`;

test('leads through the months and back, keeps the chosen day and shows what was added', async () => {
  const app = await startApp();
  const page = await openPage({ app });
  await page.getByRole('button', { name: '同意并继续' }).click();
  const title = page.getByRole('button', { name: '选择年月' });
  const shownMonth = async () => (await title.innerText()).replace(/\s/g, '');
  await expect.poll(shownMonth).toBe(nameOf(today));

  // A chosen day stays chosen while other months pass.
  const chosen = page.getByRole('gridcell', { selected: true });
  const nextMonth = today.with({ day: 1, month: today.month + 1 });
  await page.getByRole('button', { name: '下一页' }).click();
  await page.locator(`[data-day="${nextMonth.with({ day: 10 }).epochDay}"]`).click();
  await page.mouse.wheel(0, 3000);
  await expect.poll(shownMonth).not.toBe(nameOf(nextMonth));
  await page.mouse.wheel(0, -3000);
  await expect.poll(shownMonth).toBe(nameOf(nextMonth));
  expect(await chosen.getAttribute('data-day')).toBe(String(nextMonth.with({ day: 10 }).epochDay));

  // The keyboard goes on from there, into months that were not in sight.
  await chosen.press('PageDown');
  await page.keyboard.press('PageDown');
  const later = nextMonth.with({ month: nextMonth.month + 2, day: 10 });
  await expect.poll(shownMonth).toBe(nameOf(later));
  expect(await page.locator(':focus').getAttribute('data-day')).toBe(String(later.epochDay));

  await title.click();
  // The title is no button there, but keeps the focus.
  expect(await page.locator('h1:focus').innerText()).toContain('年');
  await page.getByRole('button', { name: '下一页' }).click();
  await page.getByRole('button', { name: `打开${later.year + 1}年2月` }).click();
  await expect.poll(shownMonth).toBe(`${later.year + 1}年2月`);

  await page.getByRole('button', { name: '回到今天' }).click();
  await expect.poll(shownMonth).toBe(nameOf(today));
  expect(await chosen.getAttribute('data-day')).toBe(String(today.epochDay));

  await addEvents(app.dataDir, [new CalendarEvent({ title: '去看海', start: today, allDay: true })]);
  // What is on the first days of the month comes together with them.
  await page.addInitScript(() => {
    requestAnimationFrame(function look() {
      if (!document.querySelector('[data-day]')) requestAnimationFrame(look);
      else Reflect.set(window, 'firstMonth', document.querySelector('main')?.textContent);
    });
  });
  await page.reload();
  const firstMonth = await page.waitForFunction(() => Reflect.get(window, 'firstMonth'));
  expect(await firstMonth.jsonValue()).toContain('去看海');
});
