import { writeFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { openScreen } from '../harness/journey.ts';

test('x', async () => {
  const page = await openScreen('small_calendar/小日历');
  const logs: string[] = [];
  await page.waitForTimeout(3000);
  logs.push(await page.evaluate(() => [...document.querySelectorAll('main section')].map(e => `${JSON.stringify(e.getBoundingClientRect())} ${getComputedStyle(e).opacity}`).join('\n')));
  logs.push(await page.evaluate(() => { const e = document.querySelector('main > div')?.children[3]; return e ? `${e.className} ${JSON.stringify(e.getBoundingClientRect())} ${e.scrollHeight} ${getComputedStyle(e).display}` : 'none'; }));
  logs.push(await page.evaluate(() => [...(document.querySelector('main > div')?.children[3]?.children ?? [])].map(e => `${e.className} ${JSON.stringify(e.getBoundingClientRect())}`).join('\n')));
  const count = () => page.evaluate(() => document.querySelector('main > div')?.children[3]?.childElementCount);
  logs.push(String(await count()));
  await page.waitForTimeout(5000);
  logs.push(String(await count()));
  await page.locator('[data-day="20838"]').click();
  await page.waitForTimeout(1500);
  logs.push(String(await count()));
  writeFileSync('/tmp/tw/g.txt', logs.join('\n'));
  await page.screenshot({ path: '/tmp/tw/g.png' });
  expect(1).toBe(1);
});
