/*
 * Starts the demo app with a page, passes on the page's console output, and prints the
 * reminders.json files found under the data folder after nine seconds. It asserts nothing; only a
 * step that throws makes it fail.
 */
import { readFileSync, existsSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { openPage, startApp } from '../harness/journey.ts';

test('plans in the real app', async () => {
  const app = await startApp({ demo: true });
  const page = await openPage({ app });
  page.on('console', message => console.log(message.text()));
  await new Promise(resolve => setTimeout(resolve, 9000));
  const dir = (app as any).dataDir ?? (app as any).dataFolder;
  console.log(Object.keys(app), dir);
  const { execSync } = await import('node:child_process');
  console.log(execSync(`find ${dir} -name 'reminders.json' | xargs ls -la; find ${dir} -name reminders.json | xargs head -c 1500`).toString());
});
