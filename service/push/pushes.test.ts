import { mkdtemp } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { ManualClock } from '../../host/testing/manual_clock.ts';
import { onEachDatabase } from '../../tests/servers/each_database.ts';
import { PushServer } from '../../tests/servers/push_server.ts';
import { type TestDevice, TestSync } from '../../tests/servers/test_sync.ts';
import { hour, minute } from '../service_clock.ts';

const start = Date.UTC(2026, 0, 5, 1);
const due = start + 10 * minute;
const milk = { client_id: 'milk', item_type: 'todo', title: 'Milk', location: '超市', trigger_time: due };

onEachDatabase(makeDatabase => {
  async function open() {
    const server = await PushServer.start();
    const clock = new ManualClock(start);
    const sync = await TestSync.open(await makeDatabase(), clock, server.agent);
    onTestFinished(async () => {
      await sync[Symbol.asyncDispose]();
      await server[Symbol.asyncDispose]();
    });
    const [desktop, phone] = (await sync.addUser(2)) as [TestDevice, TestDevice];
    await phone.subscribe(server.subscription());
    /** What phones are told. */
    const pushedAfter = async (milliseconds: number) => {
      clock.advance(milliseconds);
      await sync.sendReminders();
      return server.received.splice(0).map(({ text }) => JSON.parse(text));
    };
    return { server, sync, desktop, phone, pushedAfter };
  }

  test('a phone is told once, whoever has reported it, and nobody on the way can read it', async () => {
    const { sync, server, desktop, phone, pushedAfter } = await open();
    await desktop.report(milk);
    await phone.report(milk);
    expect(await pushedAfter(9 * minute)).toEqual([]);
    sync.mailError = new Error('No answer');
    expect(await pushedAfter(minute)).toMatchObject([
      { client_id: 'milk', trigger_time: due, title: 'Milk', body: '超市', is_silent: false },
    ]);
    await desktop.report(milk);
    expect(await pushedAfter(minute)).toEqual([]);
    expect(sync.mails).toHaveLength(1);

    // Signed in anew, it is the same phone.
    const tea = { ...milk, client_id: 'tea', trigger_time: due + hour };
    await desktop.report(tea);
    await desktop.subscribe(server.subscription(), '');
    expect(await pushedAfter(hour)).toMatchObject([{ client_id: 'tea', is_silent: true }]);
    // Its browser has replaced the subscription.
    await desktop.subscribe(server.subscription('again'), null);
    await desktop.report({ ...tea, trigger_time: due + 2 * hour });
    expect(await pushedAfter(hour)).toMatchObject([{ client_id: 'tea', is_silent: true }]);
  });

  test('what a push service cannot take now comes later, if that is not too late', async () => {
    const { server, desktop, pushedAfter } = await open();
    await desktop.report(milk, { ...milk, client_id: 'tea', trigger_time: due + 2 * hour });
    server.answers.push([429, { 'retry-after': '180' }], [0]);
    expect(await pushedAfter(10 * minute)).toEqual([]);
    expect(await pushedAfter(2 * minute)).toEqual([]);
    expect(await pushedAfter(minute)).toEqual([]);
    expect(await pushedAfter(minute)).toMatchObject([{ client_id: 'milk' }]);
    server.answers.push([500]);
    expect(await pushedAfter(2 * hour - 4 * minute)).toEqual([]);
    expect(await pushedAfter(hour + minute)).toEqual([]);
  });

  test.each<[string, (all: Awaited<ReturnType<typeof open>>) => unknown]>([
    ['has ended its subscription', ({ server }) => server.answers.push([410])],
    ['was signed out by a new password', ({ sync }) => sync.endSessions()],
    ['was signed out', ({ phone }) => phone.withdrawAll()],
  ])('a phone that %s is left alone', async (_, end) => {
    const all = await open();
    const { desktop, pushedAfter } = all;
    await desktop.report(milk, { ...milk, trigger_time: due + hour });
    await end(all);
    expect([await pushedAfter(10 * minute), await pushedAfter(hour)]).toEqual([[], []]);
  });
});

test.each([
  'http://push.example.com/a',
  'https://127.0.0.1/a',
  'https://192.168.1.1/a',
  'https://[::1]/a',
  'https://anna:secret@push.example.com/a',
  'nowhere',
])('the service calls no address inside its network: %s', async endpoint => {
  const folder = await mkdtemp(join(tmpdir(), 'pushes-'));
  await using sync = await TestSync.open(join(folder, 'service.db'), new ManualClock(start));
  const [phone] = (await sync.addUser(1)) as [TestDevice];
  const keys = { p256dh: 'A'.repeat(87), auth: 'A'.repeat(22) };
  expect(await phone.subscribe({ endpoint, keys })).toHaveProperty('errcode');
  expect(await phone.subscribe({ endpoint: 'https://push.example.com/a', keys })).toEqual({});
});
