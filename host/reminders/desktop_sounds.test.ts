import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { DesktopSounds } from './desktop_sounds.ts';

test.runIf(process.platform === 'linux')('a tone is heard also where one of the players fails', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'corvel-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  const log = join(folder, 'log');
  const addPlayer = (name: string, script: string) =>
    writeFile(join(folder, name), `#!/bin/sh\n${script}\n`, { mode: 0o700 });
  await addPlayer('paplay', 'exit 1');
  await addPlayer('aplay', `echo "$1" > '${log}'`);
  const tone = join(folder, 'gentle.wav');
  await writeFile(tone, '');
  vi.stubEnv('PATH', folder);

  new DesktopSounds([folder], () => false).play('walk', 'gentle', false);
  await vi.waitFor(async () => expect(await readFile(log, 'utf8')).toBe(`${tone}\n`));
});
