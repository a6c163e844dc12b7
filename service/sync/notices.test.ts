/*
 * Exercises notice streams from opening to end, mostly through a running test service that two
 * sessions of one user share. One session pushes or pulls, the other listens, and polling waits
 * until the expected text has arrived. The throttling test instead drives `Notices` directly with
 * a fake line and a fake clock, so that its counts are exact.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { connected, listen, notice } from '../../tests/servers/notice_listener.ts';
import { sentForm, TestService } from '../../tests/servers/test_service.ts';
import type { Session } from '../accounts/sessions.ts';
import { codes } from './kinds.ts';
import { Notices } from './notices.ts';

const email = 'anna@example.com';

async function open() {
  const service = await TestService.start();
  onTestFinished(() => service[Symbol.asyncDispose]());
  const push = (token: string, kind: number, cursor: number, client_id: string) => {
    // Id 0 makes the item a new row, so each push counts as a change of its kind.
    const item = { id: 0, client_id, is_delete: 0, data: '{}' };
    return service.ask(
      `POST /sync/push?data_type=${kind}&last_server_time=${cursor}`,
      { data: [item] },
      token,
    );
  };
  // The sign-up must finish before the login, which needs the account.
  return { service, push, a: await service.signUp(email, 'secret'), b: await service.logIn(email, 'secret') };
}

test('the other devices hear of a change, and of what came while they were away', async () => {
  const { service, push, a, b } = await open();
  await push(a, codes.course, 0, 'x');
  const [atA, atB] = [await listen(service, a), await listen(service, b)];
  await expect.poll(() => atB.text).toBe(connected + notice(codes.course));
  await push(a, codes.todo, 0, 'x');
  await expect.poll(() => atB.text).toBe(connected + notice(codes.course) + notice(codes.todo));
  // Nothing was stored, so nobody hears of it.
  expect(await push(b, codes.todo, 0, 'y')).toMatchObject({ errcode: -21 });
  expect(atA.text).toBe(connected);
});

test('after each start of the service devices are asked to pull: its data may be an earlier copy', async () => {
  const { service, a } = await open();
  await service.ask('GET /sync/batch_pull', { todo_last_server_time: 0 }, a);
  await service.restart();
  const atA = await listen(service, a);
  await expect.poll(() => atA.text).toBe(connected + notice(codes.todo));
});

test('of many changes in a row two a second are told, and the last one', async () => {
  vi.useFakeTimers();
  const notices = new Notices({ tell() {}, listen() {} });
  // The user is the same but the ids differ, since a writer's own session is skipped.
  const [listener, writer] = ['a', 'b'].map(id => ({ id, userId: 1 }) as Session) as [Session, Session];
  const heard: string[] = [];
  const line = { send: (text: string) => heard.push(text), end: () => {}, cut: () => {}, onEnd: () => {} };
  notices
    .open(
      listener,
      async () => true,
      async () => [],
    )
    .begin(line);
  for (let time = 0; time < 1050; time += 100) {
    notices.tellOthers(writer, new Set([codes.todo]));
    vi.advanceTimersByTime(100);
  }
  // Eleven changes come at 0 to 1000 ms. Notices go out at 0, 500 and 1000; the change at 1000
  // comes just after the third and waits until 1500.
  expect(heard.splice(0)).toEqual([connected, ...Array(3).fill(notice(codes.todo))]);
  vi.advanceTimersByTime(5000);
  expect(heard).toEqual([notice(codes.todo)]);
});

test('a stream pings, and ends with its session; a user has ten', async () => {
  // Must precede the opening of streams, whose ping intervals are to run on the fake clock.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  const { service, a, b } = await open();
  const streams = await Promise.all(Array.from({ length: 10 }, () => listen(service, b)));
  await expect.poll(() => streams.every(({ text }) => text === connected)).toBe(true);
  // The limit counts streams per user, so B's ten also shut out A.
  expect(await listen(service, a)).toMatchObject({ status: 429 });
  streams[0]?.end();
  await expect.poll(async () => (await listen(service, a)).status).toBe(200);

  vi.advanceTimersByTime(25_000);
  await expect.poll(() => streams[1]?.text).toBe(`${connected}: ping\n\n`);
  const [old_password, password] = [sentForm('secret'), sentForm('new')];
  await service.ask('POST /user/update/password', { type: 'password', old_password, password }, a);
  // A stream checks its session only when it pings, so the end shows one interval later.
  vi.advanceTimersByTime(25_000);
  await expect.poll(() => streams.every(({ isOver }) => isOver)).toBe(true);
});
