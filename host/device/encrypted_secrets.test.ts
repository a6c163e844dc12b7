import { mkdir, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../testing/test_device.ts';

test('secrets come back after a restart and lie nowhere in the clear', async () => {
  await using device = await createTestDevice();
  await device.secrets.write('caldav', '密码 123');
  await device.secrets.write('gone', 'x');
  await device.secrets.remove('gone');

  const { secrets } = await device.reopen();
  expect(await secrets.read('caldav')).toBe('密码 123');
  expect(await secrets.read('gone')).toBeNull();
  expect(await readFile(join(device.dataFolder, 'secrets.json'), 'utf8')).not.toContain('密码');
});

test('what is damaged, moved to another name or of another key reads as nothing', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  await using device = await createTestDevice();
  const path = join(device.dataFolder, 'secrets.json');
  const keyFile = join(device.dataFolder, '../secrets.key');
  await device.secrets.write('first', 'password');
  const sealed = Object.values<string>(JSON.parse(await readFile(path, 'utf8')))[0] ?? '';
  if (process.platform !== 'win32') expect((await stat(keyFile)).mode & 0o777).toBe(0o600);

  await writeFile(
    path,
    JSON.stringify({ first: sealed, second: sealed, third: `A${sealed.slice(1)}`, fourth: '' }),
  );
  let { secrets } = await device.reopen();
  expect(await secrets.read('first')).toBe('password');
  for (const name of ['second', 'third', 'fourth']) expect(await secrets.read(name), name).toBeNull();

  await rm(keyFile);
  ({ secrets } = await device.reopen());
  expect(await secrets.read('first')).toBeNull();
  await secrets.write('first', 'again');
  expect(await secrets.read('first')).toBe('again');

  await rm(keyFile);
  await mkdir(keyFile);
  ({ secrets } = await device.reopen());
  expect(await secrets.read('first')).toBeNull();
  expect(JSON.stringify(log.mock.calls)).not.toContain(sealed);
});
