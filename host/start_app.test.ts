import { once } from 'node:events';
import { mkdtemp, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { type RunningApp, startApp } from './start_app.ts';
import { readStartOptions } from './start_options.ts';

async function newFolder(): Promise<string> {
  const folder = await mkdtemp(join(tmpdir(), 'corvel-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  return folder;
}

/** Starts as the command does. Gives the address if the app runs from here, and what the user reads. */
async function start(
  ...values: string[]
): Promise<{ address: string | null; said: string; stop: RunningApp['stop'] | undefined }> {
  const said: string[] = [];
  const say = (text: string) => said.push(text);
  const front = await newFolder();
  await writeFile(join(front, 'index.html'), 'the page');
  const app = await startApp(readStartOptions(values), front, say, () => {});
  if (app) onTestFinished(app.stop);
  return { address: app?.address ?? null, said: said.join('\n'), stop: app?.stop };
}

test('a second start shows the running app, and the key to it stays with this user', async () => {
  const data = await newFolder();
  const browser = join(data, 'browser');
  await writeFile(browser, '#!/bin/sh\necho "$@" >> "$0.log"\n', { mode: 0o755 });
  vi.stubEnv('CHROMIUM_PATH', browser);
  onTestFinished(() => void vi.unstubAllEnvs());
  const openedWindows = async () => (await readFile(`${browser}.log`, 'utf8')).trim().split('\n');

  const { address } = await start('--data', data);
  await vi.waitFor(async () => expect(await openedWindows()).toHaveLength(1), 30_000);
  const second = await start('--data', data);
  expect(second.address).toBeNull();
  expect(second.said).toContain(address);
  await vi.waitFor(async () => expect(await openedWindows()).toHaveLength(2), 30_000);

  expect((await openedWindows()).join()).not.toContain('key=');
  for (const file of ['host.json', 'window/open.html']) {
    expect(await readFile(join(data, file), 'utf8')).toContain(address);
    expect((await stat(join(data, file))).mode & 0o077, file).toBe(0);
  }
});

test('a start that meets one which is ending takes its place', async () => {
  const data = await newFolder();
  const first = await start('--no-window', '--data', data);
  const [, second] = await Promise.all([first.stop?.(), start('--no-window', '--data', data)]);
  expect(second.address).not.toBeNull();
});

test('a taken port is replaced and a folder that cannot be used is named', async () => {
  const other = createServer().listen(0, '127.0.0.1');
  onTestFinished(() => void other.close());
  await once(other, 'listening');
  const bound = other.address();
  const port = typeof bound === 'object' && bound ? bound.port : 0;
  const { address, said } = await start('--no-window', '--data', await newFolder(), '--port', `${port}`);
  expect(said).toContain(`端口 ${port} 已被占用`);
  expect(said).toContain(address);
  expect(address).not.toContain(`:${port}/`);

  const file = join(await newFolder(), 'file');
  await writeFile(file, '');
  await expect(start('--data', join(file, 'data'))).rejects.toThrow(join(file, 'data'));
});

test('examples never join the data of the user', async () => {
  const data = await newFolder();
  await writeFile(join(data, 'events.db'), 'the events of the user');
  await expect(start('--no-window', '--demo', '--data', data)).rejects.toThrow('示例需要一个新的文件夹');

  const demo = await newFolder();
  await (await start('--no-window', '--demo', '--data', demo)).stop?.();
  expect((await start('--no-window', '--demo', '--data', demo)).address).not.toBeNull();
});
