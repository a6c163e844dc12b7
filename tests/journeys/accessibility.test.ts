import axe from 'axe-core';
import { expect, test } from 'vitest';
import { openPage, phone, startApp } from '../harness/journey.ts';

test('an automated check finds no fault in the shared controls', async () => {
  const app = await startApp();
  const page = await openPage({ app, ...phone });
  await page.goto(new URL('/gallery', app.url).href);
  const views = page.locator('a[href^="/gallery/controls/"]');
  await views.first().waitFor();
  const faults: string[] = [];
  for (const path of await views.evaluateAll(links => links.map(link => link.getAttribute('href') ?? ''))) {
    await page.goto(new URL(path, app.url).href, { waitUntil: 'networkidle' });
    await page.evaluate(axe.source);
    const { violations } = await page.evaluate<axe.AxeResults>('axe.run()');
    for (const { help, nodes } of violations) faults.push(`${decodeURI(path)}: ${help}: ${nodes[0]?.html}`);
  }
  expect(faults).toEqual([]);
}, 60_000);
