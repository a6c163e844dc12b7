import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { onTestFinished, vi } from 'vitest';

/** Stands for what opens the user's browser. Gives the address that it was last called with. */
export async function catchLinks(): Promise<() => Promise<string>> {
  const folder = await mkdtemp(join(tmpdir(), 'corvel-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  const opened = join(folder, 'opened');
  await writeFile(join(folder, 'xdg-open'), `#!/bin/sh\nprintf %s "$1" > '${opened}'\n`, { mode: 0o755 });
  vi.stubEnv('PATH', `${folder}:${process.env.PATH}`);
  return async () => {
    const address = await vi.waitUntil(() => readFile(opened, 'utf8').catch(() => ''), 30_000);
    await rm(opened);
    return address;
  };
}
