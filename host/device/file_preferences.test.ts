import { mkdir, readFile, rmdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../testing/test_device.ts';

test('values keep their types over a restart, and the last write of a key counts', async () => {
  await using device = await createTestDevice();
  const tabs = ['calendar', 'note'];
  await Promise.all([
    device.preferences.write({ weekStart: 1, width: 240.5, dark: true, theme: '默认\n"a"', tabs, old: 1 }),
    device.preferences.write({ weekStart: 7, old: null }),
  ]);
  tabs.push('changed afterwards');

  const { preferences } = await device.reopen();
  expect(preferences.getNumber('weekStart')).toBe(7);
  expect(preferences.getNumber('width')).toBe(240.5);
  expect(preferences.getBool('dark')).toBe(true);
  expect(preferences.getString('theme')).toBe('默认\n"a"');
  expect(preferences.getStrings('tabs')).toEqual(['calendar', 'note']);
  expect(preferences.getString('tabs')).toBeNull();
  expect(preferences.has('old')).toBe(false);
});

test.each([
  ['cut off', '{\n"first": 1,\n"second": ["a", "b"],\n"third": "th'],
  ['a line of rubbish', '{\n"first": 1,\n\0\0\0\0,\n"second": ["a", "b"]\n}\n'],
  ['a value of an unknown kind', '{"first": 1, "second": ["a", "b"], "third": {"x": 1}}'],
  ['a damaged letter', Buffer.from('{"first": 1, "second": ["a", "b"], "name": "\xe9"}', 'latin1')],
])('a damaged file is kept aside and what is readable stays: %s', async (_, content) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  await using device = await createTestDevice();
  const path = join(device.dataFolder, 'preferences.json');
  for (const number of [1, 2]) {
    await writeFile(path, content);
    const { preferences, databases } = await device.reopen();
    expect(preferences.getNumber('first')).toBe(1);
    expect(preferences.getStrings('second')).toEqual(['a', 'b']);
    expect(preferences.has('third')).toBe(false);
    const keptAs = `preferences.json.damaged-${number}`;
    expect(databases.repairs.value).toMatchObject([{ name: 'preferences.json', keptAs }]);
    expect(await readFile(join(device.dataFolder, keptAs))).toEqual(Buffer.from(content));
  }
});

test('a write that fails is reported and changes nothing', async () => {
  await using device = await createTestDevice();
  const { preferences } = device;
  await preferences.write({ theme: 'light' });
  const inTheWay = join(device.dataFolder, 'preferences.json.unfinished');

  await mkdir(inTheWay);
  await expect(preferences.write({ theme: 'dark' })).rejects.toThrow();
  await expect(preferences.write({ theme: 'dark', width: Number.NaN })).rejects.toThrow('width');
  expect(preferences.getString('theme')).toBe('light');

  await rmdir(inTheWay);
  await preferences.write({ width: 1 });
  expect((await device.reopen()).preferences.getString('theme')).toBe('light');
});
