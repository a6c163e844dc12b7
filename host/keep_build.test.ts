/*
 * Checks which build folders the clean-up removes, by age and by the marks of the processes that
 * use them.
 */
import { spawnSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, readdirSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { removeOldBuilds } from '../scripts/build.mjs';
import { keepBuild } from './keep_build.ts';

test('a build stays as long as something runs from it, and else for a day', () => {
  const folder = mkdtempSync(join(tmpdir(), 'builds-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  // `spawnSync` returns after the process has ended, so this number belongs to none that still
  // runs.
  const ended = spawnSync(process.execPath, ['--version']).pid;
  const builds: Readonly<Record<string, (build: string) => void>> = {
    running: keepBuild,
    ended: build => writeFileSync(join(build, `used_by.${ended}`), ''),
    unused: () => {},
  };
  for (const [name, use] of Object.entries(builds)) {
    const build = join(folder, name);
    mkdirSync(build);
    // Comes before the time is set back, since a mark written into the folder would renew its
    // time.
    use(build);
    // The machine has slept over a weekend.
    utimesSync(build, 0, 0);
  }
  // Has no mark, and stays because it is fresh.
  mkdirSync(join(folder, 'new'));
  removeOldBuilds(folder);
  expect(readdirSync(folder)).toEqual(['new', 'running']);
});
