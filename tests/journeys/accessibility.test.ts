/*
 * Opens each control view that the gallery links to at phone size and runs the axe checks in it.
 * The list of views is read from the running app before the tests are declared, so a newly linked
 * view is checked without a change here.
 */
import axe from 'axe-core';
import { afterAll, test } from 'vitest';
import { startApp } from '../harness/app.ts';
import { openPage, phone } from '../harness/browser.ts';

// The checks change nothing, so all of them may look at the same app.
const app = await startApp();
afterAll(app.stop);

test.concurrent.for(await listViews())(
  'an automated check finds no fault in %s',
  async (path, { expect }) => {
    const page = await openPage({ ...phone, app, path });
    // Waits for visible text, since a page that is still blank would have next to nothing to
    // check.
    await expect.poll(() => page.locator('body').innerText()).toMatch(/\S/);
    await page.evaluate(axe.source);
    const { violations } = await page.evaluate<axe.AxeResults>('axe.run()');
    await page.close();
    expect(violations.map(({ help, nodes }) => `${help}: ${nodes[0]?.html}`)).toEqual([]);
  },
);

async function listViews(): Promise<string[]> {
  const page = await openPage({ app, path: '/gallery' });
  const links = page.locator('a[href^="/gallery/controls/"]');
  await links.first().waitFor();
  const paths = await links.evaluateAll(found => found.map(link => link.getAttribute('href') ?? ''));
  await page.close();
  return paths.map(decodeURI);
}
