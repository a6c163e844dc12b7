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
    const clock = new ManualClock(start);
    const server = await PushServer.start(clock);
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
      return server.received.splice(0).map(text => JSON.parse(text));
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
    const tea = { start_time: due + 2 * hour, duration: hour };
    await desktop.report(milk, { ...milk, ...tea, client_id: 'tea', trigger_time: tea.start_time });
    server.answers.push([429, { 'retry-after': '180' }], [0]);
    expect(await pushedAfter(10 * minute)).toEqual([]);
    expect(await pushedAfter(2 * minute)).toEqual([]);
    expect(await pushedAfter(minute)).toEqual([]);
    expect(await pushedAfter(minute)).toMatchObject([{ client_id: 'milk' }]);
    server.answers.push([500]);
    expect(await pushedAfter(2 * hour - 4 * minute)).toEqual([]);
    expect(await pushedAfter(hour + minute)).toEqual([]);
  });

  test('a phone that was away gets what is not over, and of a series the newest', async () => {
    const { server, desktop, pushedAfter } = await open();
    const row = (name: string, fields: object) => ({ ...milk, client_id: name, title: name, ...fields });
    const meeting = { start_time: due + 10 * minute, duration: 2 * hour };
    await desktop.report(
      row('over', { start_time: due, duration: hour }),
      row('meeting', meeting),
      row('end', { ...meeting, duration: hour, about_end: true }),
      row('flight', { start_time: due + 26 * hour, duration: hour }),
      row('todo', { start_time: due }),
      row('pill', { start_time: due, days: [1] }),
    );
    const titles = (pushed: readonly { readonly title: string }[]) => pushed.map(({ title }) => title).sort();
    const arrive = server.cutOff();
    await pushedAfter(10 * minute);
    await pushedAfter(2 * hour);
    arrive();
    expect(titles(await pushedAfter(0))).toEqual(['end', 'flight', 'meeting', 'pill', 'todo']);
    await desktop.report(row('pill', { start_time: due, days: [1, 2, 3] }));
    const arriveLater = server.cutOff();
    for (let day = 1; day <= 3; day++) await pushedAfter(24 * hour);
    arriveLater();
    expect(await pushedAfter(0)).toMatchObject([{ title: 'pill', trigger_time: due + 72 * hour }]);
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
