import { appendFileSync } from 'node:fs';
import { test } from 'vitest';
import { DateTime } from '../../src/base/time/date_time.ts';
import { RecurrenceRule } from '../../src/calendar_core/recurrence/recurrence_rule.ts';
import { CalendarEvent } from '../../src/events/model/calendar_event.ts';
import { addEvents } from '../harness/add_events.ts';
import { openPage, startApp } from '../harness/journey.ts';

test('probe', async () => {
  const app = await startApp();
  const march = (day: number, hour = 0) => DateTime.wall(2027, 3, day, hour);
  await addEvents(app.dataDir, [
    new CalendarEvent({ title: '晨会', start: march(1, 9), end: march(1, 10), recurrence: new RecurrenceRule({ frequency: 'weekly' }) }),
  ]);
  const page = await openPage({ app, width: 1400 });
  await page.clock.install({ time: new Date('2027-03-01T10:00:00') });
  await page.reload();
  await page.getByRole('button', { name: '同意并继续' }).click();
  const look = (name: string) =>
    page.evaluate(label => {
      const root = document.scrollingElement!;
      const wide = [...document.querySelectorAll('*')]
        .filter(e => { const b = e.getBoundingClientRect(); return b.right > innerWidth + 1 || b.bottom > innerHeight + 1; })
        .slice(0, 6).map(e => `${e.tagName}.${(e as HTMLElement).className} ${JSON.stringify(e.getBoundingClientRect())}`);
      console.log(label, root.scrollTop, root.scrollLeft, root.scrollWidth, root.scrollHeight, innerWidth, innerHeight, root.clientHeight, document.body.style.cssText, '\n', wide.join('\n'));
    }, name);
  page.on('console', message => { if (message.text().startsWith('#')) appendFileSync('/tmp/im/log.txt', message.text() + '\n'); });
  await look('# start');
  await page.locator('main li[aria-label*="3月8日"]').click({ button: 'right' });
  await look('# menu');
  await page.getByRole('menuitem', { name: '删除' }).click();
  await look('# scope');
  await page.waitForTimeout(500);
  await look('# scope later');
  await page.getByRole('button', { name: '取消' }).click();
  await page.waitForTimeout(500);
  await look('# cancelled');
});
