import { mkdir, symlink, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { FileFolder } from '../../src/platform/files.ts';
import { createTestDevice } from '../testing/test_device.ts';

const bytes = (text: string) => new TextEncoder().encode(text);

test('files are written, appended to, renamed, listed and removed', async () => {
  await using device = await createTestDevice();
  const { files } = device;
  await Promise.all([
    files.write('support', 'images/a.png', bytes('long old content')),
    files.write('support', 'images/a.png', bytes('new')),
    files.append('support', 'images/a.png', bytes('er')),
    files.append('support', 'images/log.txt', bytes('1')),
    files.rename('support', 'images/a.png', 'pictures/b.png'),
  ]);
  expect(await files.read('support', 'pictures/b.png')).toEqual(Buffer.from('newer'));
  expect(await files.read('support', 'images/a.png')).toBeNull();
  expect(await files.list('support')).toEqual(['images', 'pictures']);
  expect(await files.list('support', 'images')).toEqual(['log.txt']);

  await files.remove('support', 'images');
  await files.remove('support', 'images');
  const later = (await device.reopen()).files;
  expect(await later.list('support')).toEqual(['pictures']);
});

test('no path leaves its folder', async () => {
  await using device = await createTestDevice();
  const { files, dataFolder } = device;
  await writeFile(join(dataFolder, 'outside'), 'secret');
  await mkdir(join(dataFolder, 'files', 'support'), { recursive: true });
  await symlink(dataFolder, join(dataFolder, 'files', 'support', 'link'));
  await symlink(join(dataFolder, 'new'), join(dataFolder, 'files', 'support', 'dangling'));

  const outside = join(dataFolder, 'outside');
  const paths = [
    '../../outside',
    'a/../../../outside',
    outside,
    '..',
    '',
    'a\0b',
    'a\\..\\b',
    'c:x',
    '.. /x',
  ];
  for (const path of [...paths, 'link/outside', 'link', 'dangling']) {
    await expect(files.read('support', path), path).rejects.toThrow('The path');
    await expect(files.append('support', path, bytes('x')), path).rejects.toThrow('The path');
    await expect(files.remove('support', path), path).rejects.toThrow('The path');
    await expect(files.rename('support', 'a', path), path).rejects.toThrow('The path');
  }
  // A window may send anything in place of a folder.
  for (const folder of ['..', '../..', '', '/', 'support/../..']) {
    const given = folder as FileFolder;
    await expect(files.read(given, 'outside'), folder).rejects.toThrow('The path');
    await expect(files.write(given, 'outside', bytes('x')), folder).rejects.toThrow('The path');
    await expect(files.list(given), folder).rejects.toThrow('The path');
  }
});
