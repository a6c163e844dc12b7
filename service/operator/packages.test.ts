/*
 * Checks what `prepare.mjs` does to installed packages when `npm` fails. A small project is laid
 * out in a temporary folder with a stub in place of `npm`, then started twice, and after each
 * start the exit status and the presence of one package file are compared.
 */
import { spawnSync } from 'node:child_process';
import { copyFileSync, existsSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { expect, onTestFinished, test } from 'vitest';

const { platform, arch, versions } = process;

test.skipIf(platform === 'win32').each([
  ['there is no network', 'exit 1', [true, true]],
  // Half of the packages may be new then.
  ['npm was killed, and the next one begins anew', 'exit 137', [true, false]],
])('packages under a running service stay until there are new ones: %s', (_, npm, areThere) => {
  const folder = mkdtempSync(join(tmpdir(), 'packages-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const write = (name: string, text: string, mode?: number) => {
    mkdirSync(dirname(join(folder, name)), { recursive: true });
    writeFileSync(join(folder, name), text, { mode });
  };
  const listOf = (version: string) => JSON.stringify({ packages: { 'node_modules/a': { version } } });
  write('package-lock.json', listOf('2'));
  // The installed list says version 1 and the wanted one says 2, so new packages are due.
  write('node_modules/.package-lock.json', listOf('1'));
  write('node_modules/a/index.js', '');
  write('node_modules/better-sqlite3/build/runs_on', `${platform} ${arch} ${versions.modules}`);
  write('bin/npm', `#!/bin/sh\n${npm}\n`, 0o755);
  write('scripts/start.mjs', "import { prepare } from './prepare.mjs';\nprepare();");
  const script = fileURLToPath(new URL('../../scripts/prepare.mjs', import.meta.url));
  copyFileSync(script, join(folder, 'scripts/prepare.mjs'));
  // The stub's folder comes first, so it is found before the real `npm`.
  const env = { ...process.env, PATH: `${join(folder, 'bin')}:${process.env.PATH}` };
  // Both starts use the same folder, so the second one meets what the first has left.
  const after = areThere.map(() => {
    const { status } = spawnSync(process.execPath, [join(folder, 'scripts/start.mjs')], { env });
    return { status, isThere: existsSync(join(folder, 'node_modules/a/index.js')) };
  });
  // Where `npm` was killed, both starts must fail, even the first, after which the old file is
  // still there.
  const status = areThere.includes(false) ? 1 : 0;
  expect(after).toEqual(areThere.map(isThere => ({ status, isThere })));
});
