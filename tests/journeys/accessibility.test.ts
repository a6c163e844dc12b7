import axe from 'axe-core';
import { expect, test } from 'vitest';
import { openPage, phone, startApp } from '../harness/journey.ts';

test('an automated check finds no fault in the shared controls', async () => {
  const app = await startApp();
  const page = await openPage({ app, ...phone });
  await page.goto(new URL('/gallery', app.url).href);
  const screens = await page.waitForFunction(() => window.__screens);
  const faults: string[] = [];
  for (const { name, view } of (await screens.jsonValue()) ?? []) {
    if (name !== 'controls') continue;
    await page.goto(new URL(`/gallery/${name}/${view}`, app.url).href, { waitUntil: 'networkidle' });
    await page.evaluate(axe.source);
    const { violations } = await page.evaluate(() => window.axe.run());
    faults.push(
      ...violations.flatMap(({ help, nodes }) => nodes.map(({ html }) => `${view}: ${help}: ${html}`)),
    );
  }
  expect(faults).toEqual([]);
}, 60_000);
