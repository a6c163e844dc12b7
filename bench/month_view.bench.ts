import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { CDPSession, Page } from 'playwright-core';
import { SqliteDatabases } from '../host/device/sqlite_databases.ts';
import { SystemClock } from '../src/base/time/clock.ts';
import { noEffects } from '../src/app_state/effects.ts';
import { noUsageEvents } from '../src/app_state/usage_events.ts';
import { CalendarEvent } from '../src/events/model/calendar_event.ts';
import { EventDatabase } from '../src/events/store/event_database.ts';
import { EventManager } from '../src/events/store/event_manager.ts';
import { startApp } from '../tests/harness/app.ts';
import { openPage } from '../tests/harness/browser.ts';
import type { Bench } from './harness.ts';

const eventCount = 10_000;

/** How smoothly the months move, and how soon one is there. */
export const bench: Bench = async () => {
  for (const eventsADay of [5, 50]) {
    const data = await mkdtemp(join(tmpdir(), 'corvel-'));
    await writeFile(join(data, 'preferences.json'), JSON.stringify({ policiesAccepted: true }));
    await writeEvents(data, eventsADay);
    const app = await startApp({ data });
    const page = await openPage({ app });
    await page.getByRole('grid').first().waitFor();
    console.log(`  with ${eventsADay} events a day`);
    await measureMonths(page);
    await page.context().close();
    await app.stop();
    await rm(data, { recursive: true });
  }
};

async function writeEvents(data: string, eventsADay: number): Promise<void> {
  const clock = new SystemClock();
  const databases = new SqliteDatabases(data);
  const events = new EventManager({
    storage: new EventDatabase(databases),
    calendars: { findCategory: () => null, findAccount: () => null },
    clock,
    effects: noEffects,
    usage: noUsageEvents,
  });
  await events.init.run();
  const firstDay = clock.today.addDays(-eventCount / eventsADay / 2);
  await events.addEventList(
    Array.from({ length: eventCount }, (_, number) => {
      const start = firstDay.addDays(Math.floor(number / eventsADay)).with({ hour: 8 + (number % 12) });
      return new CalendarEvent({
        title: `日程 ${number} 与客户讨论方案`,
        categoryId: ['default_category_work', 'default_category_personal'][number % 2],
        start,
        end: start.with({ hour: start.hour + 1 }),
        allDay: number % 7 === 0,
      });
    }),
  );
  await events.finishWrites();
}

async function measureMonths(page: Page): Promise<void> {
  const devTools = await page.context().newCDPSession(page);
  const press = (name: string) => page.evaluate(paintedAfterPress, name);
  const pressOften = async (name: string, count: number) => {
    const times: number[] = [];
    for (let run = 0; run < count; run++) {
      times.push(await press(name));
      await page.waitForTimeout(300);
    }
    return times;
  };
  await press('下一页');

  const next = await pressOften('下一页', 12);
  print(median(next), 'ms', `from a press on the next-month button to the painted month, at most ${Math.max(...next).toFixed(1)}`);
  const today: number[] = [];
  for (let run = 0; run < 9; run++) {
    await scroll(devTools, 'mouse', 5);
    today.push(await press('回到今天'));
  }
  print(median(today), 'ms', 'from a press on 今天 to the drawn month');

  await page.emulateMedia({ reducedMotion: 'no-preference' });
  await frames(page, 'wheel over 24 months', () => scroll(devTools, 'mouse', 24));
  await frames(page, 'touch over 24 months', () => scroll(devTools, 'touch', -24));
  await frames(page, 'paging fast', async () => {
    for (let press = 0; press < 24; press++) {
      await page.getByRole('button', { name: '下一页' }).click();
    }
  });
  await frames(page, 'ten years on', () =>
    page.evaluate(() => {
      const list = [...document.querySelectorAll('*')].find(({ scrollHeight }) => scrollHeight > 100_000);
      list?.scrollBy(0, list.clientHeight * 120);
    }),
  );

  const before = await memory(devTools);
  await scroll(devTools, 'mouse', -500);
  const after = await memory(devTools);
  print(after - before, 'MB', `more memory after 500 months, ${after.toFixed(1)} in all`);
}

async function scroll(devTools: CDPSession, gestureSourceType: 'mouse' | 'touch', months: number) {
  await devTools.send('Input.synthesizeScrollGesture', {
    x: 640,
    y: 400,
    yDistance: -700 * months,
    speed: 700 * Math.max(8, Math.abs(months) / 10),
    gestureSourceType,
    preventFling: true,
  });
}

/** Until the frame that shows the answer has been painted. */
async function paintedAfterPress(name: string): Promise<number> {
  const button = document.querySelector<HTMLElement>(`button[aria-label="${name}"]`);
  const start = performance.now();
  button?.click();
  await new Promise<void>(resolve => {
    requestAnimationFrame(() => {
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = () => resolve();
      port2.postMessage(null);
    });
  });
  return performance.now() - start;
}

async function frames(page: Page, name: string, work: () => Promise<unknown>): Promise<void> {
  await page.waitForTimeout(500);
  const times = page.evaluate(
    () =>
      new Promise<number[]>(resolve => {
        const times: number[] = [];
        let last = performance.now();
        requestAnimationFrame(function next(now) {
          times.push(now - last);
          last = now;
          if (document.title === 'done') resolve(times.slice(1));
          else requestAnimationFrame(next);
        });
      }),
  );
  await work();
  await page.waitForTimeout(300);
  await page.evaluate(() => {
    document.title = 'done';
  });
  const measured = await times;
  await page.evaluate(() => {
    document.title = '';
  });
  const late = measured.filter(time => time > 17.5).length / measured.length;
  print(Math.max(...measured), 'ms', `the longest frame, ${(late * 100).toFixed(1)} % above 17 ms: ${name}`);
}

async function memory(devTools: CDPSession): Promise<number> {
  await devTools.send('HeapProfiler.collectGarbage');
  const { usedSize } = await devTools.send('Runtime.getHeapUsage');
  return usedSize / 1e6;
}

function median(times: readonly number[]): number {
  return [...times].sort((a, b) => a - b)[Math.floor(times.length / 2)] ?? Number.NaN;
}

function print(value: number, unit: string, name: string): void {
  console.log(`${value.toFixed(1).padStart(9)} ${unit}             ${name}`);
}
