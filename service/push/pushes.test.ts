import { mkdtemp } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { ManualClock } from '../../host/testing/manual_clock.ts';
import { onEachDatabase } from '../../tests/servers/each_database.ts';
import { PushServer } from '../../tests/servers/push_server.ts';
import { type TestDevice, TestSync } from '../../tests/servers/test_sync.ts';
import { day, hour, minute } from '../service_clock.ts';
import { codes } from '../sync/kinds.ts';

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
    /** What phones are told once so much time has passed. */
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
    ['was signed out', ({ phone }) => phone.withdrawAll()],
  ])('a phone that %s is left alone', async (_, end) => {
    const all = await open();
    const { desktop, pushedAfter } = all;
    await desktop.report(milk, { ...milk, trigger_time: due + hour });
    await end(all);
    expect([await pushedAfter(10 * minute), await pushedAfter(hour)]).toEqual([[], []]);
  });

  test.each([
    ['password', '密码改过了'],
    ['deletion', '账号已经删除'],
  ] as const)(
    'a phone whose session ends elsewhere hears why, once, unless it is signed in at once: %s',
    async (reason, text) => {
      const { server, sync, desktop, pushedAfter } = await open();
      await desktop.report(milk);
      await sync.endSessions(reason);
      expect(await pushedAfter(0)).toEqual([]);
      server.answers.push([500]);
      expect(await pushedAfter(minute)).toEqual([]);
      expect(await pushedAfter(minute)).toMatchObject([
        { title: '这台手机收不到提醒了', body: expect.stringContaining(text) },
      ]);
      expect(await pushedAfter(10 * minute)).toEqual([]);

      const signIn = async () => {
        const [phone] = (await sync.addUser(1)) as [TestDevice];
        await phone.subscribe(server.subscription());
      };
      await signIn();
      await sync.endSessions();
      await signIn();
      expect(await pushedAfter(2 * minute)).toEqual([]);
    },
  );

  test('a phone hears of what was made elsewhere, though the account has left that device since', async () => {
    const { desktop, phone, pushedAfter } = await open();
    await desktop.push(codes.todo, 0, { id: 0, client_id: 'milk', is_delete: 0, data: '{}' });
    await desktop.report(milk);
    await desktop.withdrawAll();
    expect(await pushedAfter(10 * minute)).toMatchObject([{ title: 'Milk' }]);
    await desktop.report({ ...milk, trigger_time: due + hour });
    await phone.withdrawAll();
    await desktop.withdrawAll();
    expect(await pushedAfter(hour)).toEqual([]);
  });

  test('whoever opens nothing for months is told of all there is, and then that it ends', async () => {
    const { phone, pushedAfter } = await open();
    await phone.use();
    await phone.report({ ...milk, trigger_time: due + 200 * day });
    expect(await pushedAfter(10 * minute + 200 * day)).toMatchObject([{ title: 'Milk' }]);
    expect(await pushedAfter(150 * day)).toMatchObject([{ title: '提醒快要停了' }]);
  });

  const eight = Date.UTC(2026, 0, 6, 8);
  /** A reminder each day at eight by the clock, as a device in that zone reports it. */
  const pillIn = (hoursEast: number) => {
    const time = eight - hoursEast * hour;
    const clock = { by_clock: true, trigger_time: time, start_time: time, days: [1] };
    return { ...milk, client_id: 'pill', title: 'Pill', ...clock };
  };

  test.each([
    ['opened there', async (phone: TestDevice) => phone.use(), {}],
    ['closed', async (phone: TestDevice, push: object) => phone.noteShown(push), { comes_again: true }],
  ])(
    'a night flight west: the pill rings by the clock there, on a phone that is %s',
    async (_, land, answer) => {
      const { server, desktop, phone, pushedAfter } = await open();
      for (const device of [desktop, phone]) await device.report(pillIn(8));
      await phone.use();
      await pushedAfter(eight - 16 * hour - start);
      const arrive = server.cutOff();
      await pushedAfter(13 * hour);
      arrive();
      const [inTheAir] = await pushedAfter(0);
      expect(inTheAir).toMatchObject({ title: 'Pill', told: { begin: { reading: eight } } });
      phone.timeZone = 'Europe/London';
      expect(await land(phone, inTheAir)).toEqual(answer);
      expect(await pushedAfter(3 * hour - minute)).toEqual([]);
      const [inTime] = await pushedAfter(minute);
      expect(inTime).toMatchObject({
        title: 'Pill',
        trigger_time: eight,
        body: '今天 08:00 · 超市\n现在开始',
      });
      expect(await phone.noteShown(inTime)).toEqual({ comes_again: false });
      // Further west it is eight once more.
      phone.timeZone = 'America/New_York';
      await phone.use();
      expect(await pushedAfter(24 * hour)).toEqual([]);
      expect(await pushedAfter(5 * hour)).toMatchObject([{ trigger_time: eight + 29 * hour }]);
    },
  );

  test('a flight east: what the clock there has passed is silent, though a laptop in the bag knows no better', async () => {
    const { desktop, phone, pushedAfter } = await open();
    for (const device of [desktop, phone]) device.timeZone = 'Europe/London';
    const call = { ...pillIn(0), client_id: 'call', title: 'Call', by_clock: false, days: [] };
    await desktop.report(pillIn(0), call);
    await phone.report(pillIn(0));
    await phone.use();
    await pushedAfter(eight - 4 * hour - start);
    phone.timeZone = 'Asia/Shanghai';
    await phone.use();
    expect(await pushedAfter(12 * hour)).toMatchObject([{ title: 'Call' }]);
    await desktop.report(pillIn(0));
    expect(await pushedAfter(8 * hour)).toMatchObject([{ title: 'Pill', trigger_time: eight + 16 * hour }]);
  });

  test('what lies in a calendar that is hidden elsewhere is silent on a closed phone, until that is shown', async () => {
    const { desktop, phone, pushedAfter } = await open();
    const calendar = (disable: boolean, id = 0) => {
      const data = JSON.stringify({ name: 'Work', disable });
      return desktop.push(codes.category, 0, { id, client_id: 'work', is_delete: 0, data });
    };
    const [id] = (await calendar(true)).synced_id_list as number[];
    await phone.report({ ...milk, item_type: 'event', calendar_id: 'work', days: [1] });
    expect(await pushedAfter(10 * minute)).toEqual([]);
    await calendar(false, id);
    expect(await pushedAfter(day)).toMatchObject([{ title: 'Milk' }]);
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
