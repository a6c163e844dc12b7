/*
 * Checks the test device itself: what a restart keeps, how its manual clock runs timers, and which
 * prepared HTTP answer is chosen. Each test makes its own device with `await using`, so its folder
 * is removed even when an expectation fails.
 */
import { existsSync } from 'node:fs';
import { expect, test } from 'vitest';
import { DateTime } from '../../src/base/time/date_time.ts';
import { createTestDevice } from './test_device.ts';

test('a restart keeps what was stored and the time of day, and the end removes the folder', async () => {
  const now = DateTime.wall(2025, 2, 28, 23, 59);
  let folder: string;
  // The inner block ends the device's life early, so that the folder can be looked for afterwards.
  {
    await using device = await createTestDevice({ now });
    folder = device.dataFolder;
    await device.preferences.write({ weekStart: 7 });
    // One minute after 23:59 on 28 February is midnight on 1 March, as 2025 is no leap year.
    device.clock.advance(60_000);

    const again = await device.reopen();
    expect(again.preferences.getNumber('weekStart')).toBe(7);
    expect(again.clock.now.toIso()).toBe(DateTime.wall(2025, 3, 1).toIso());
  }
  expect(existsSync(folder)).toBe(false);
});

test('timers run at their moment, also those set on the way', async () => {
  await using device = await createTestDevice();
  const { clock } = device;
  const start = clock.instant;
  const calls: [string, number][] = [];
  const note = (name: string) => calls.push([name, clock.instant - start]);
  clock.after(30, () => note('late'));
  clock.after(10, () => {
    note('early');
    clock.after(10, () => note('set on the way'));
  });
  // `after` returns its cancel function, which is called at once here.
  clock.after(15, () => note('canceled'))();

  clock.advance(29);
  expect(calls).toEqual([
    ['early', 10],
    ['set on the way', 20],
  ]);
  clock.advance(1);
  expect(calls.at(-1)).toEqual(['late', 30]);
});

test('the last prepared answer counts, and nothing reaches another machine', async () => {
  await using device = await createTestDevice();
  const { http } = device;
  // The wider target has to come first: `on` puts later answers in front, and the first match
  // wins.
  http.on('GET https://example.com/*', () => ({ status: 404 }));
  http.on('GET https://example.com/a.ics', () => ({ headers: { ETag: '1' }, body: 'BEGIN:VCALENDAR' }));

  const found = await http.send({ url: 'https://example.com/a.ics' });
  expect([found.status, found.headers.get('etag'), await found.text()]).toEqual([
    200,
    ['1'],
    'BEGIN:VCALENDAR',
  ]);
  expect((await http.send({ url: 'https://example.com/b.ics' })).status).toBe(404);
  await expect(http.send({ method: 'PUT', url: 'https://example.com/a.ics' })).rejects.toMatchObject({
    kind: 'unreachable',
  });
  // The refused PUT counts too, because `send` notes a request before it looks for an answer.
  expect(http.requests).toHaveLength(3);
});
