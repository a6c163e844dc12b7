import { startApp } from '../tests/harness/app.ts';
import { openPage } from '../tests/harness/browser.ts';
import type { Bench } from './harness.ts';

export const bench: Bench = async measure => {
  const app = await startApp();
  const page = await openPage({ app });
  await page.getByRole('button', { name: '同意并继续' }).click();
  const shell = page.getByRole('navigation');
  await shell.waitFor();

  await measure('from the request of the page to a usable shell', async () => {
    await page.reload({ waitUntil: 'commit' });
    await shell.waitFor();
  });
  await page.reload({ waitUntil: 'commit' });
  // Asked at every frame, so that nothing counts that the page fetches afterwards.
  const files = await page.waitForFunction(
    () => document.querySelector('nav') && performance.getEntriesByType('resource').map(({ name }) => name),
  );
  const kilobytes = (await files.evaluate(compressedSize)) / 1000;
  console.log(
    `${kilobytes.toFixed(0).padStart(9)} kB             loaded until the shell is usable, compressed`,
  );
  await page.context().close();
  await app.stop();
};

async function compressedSize(files: string[] | null): Promise<number> {
  let size = 0;
  for (const name of files ?? []) {
    const file = await (await fetch(name)).blob();
    size += (await new Response(file.stream().pipeThrough(new CompressionStream('gzip'))).blob()).size;
  }
  return size;
}
