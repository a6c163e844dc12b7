import { setTimeout as wait } from 'node:timers/promises';
import { expect, test, vi } from 'vitest';
import { connected, listen, notice } from '../../tests/servers/notice_listener.ts';
import { TestService } from '../../tests/servers/test_service.ts';
import type { FaultName, FaultOptions } from './faults.ts';

const rename = 'POST /user/update/nickname';

test('each fault hits whom it should, and the service has acted or has not', async () => {
  await using service = await TestService.start();
  const token = await service.signUp('anna@example.com', 'secret');
  const nameNow = async () => {
    const { user_info } = await service.ask('GET /user/info', {}, token);
    return (user_info as { nick_name: string }).nick_name;
  };
  const path = '/user/update/nickname';
  const table: readonly [FaultName, FaultOptions, unknown, boolean][] = [
    ['lost', {}, 'no answer', true],
    ['unreachable', {}, 'no answer', false],
    ['refused', { status: 503, retryAfter: 7 }, { status: 503, errcode: -10 }, false],
    ['refused', { errcode: -26 }, { status: 200, errcode: -26 }, false],
    ['session_ended', {}, { status: 401, errcode: -11 }, false],
    ['garbled', {}, 'no answer', true],
    ['garbled', { isPage: true }, 'no answer', true],
    ['loose', {}, { errcode: '0' }, true],
    ['late', { seconds: 0.01 }, { errcode: 0 }, true],
  ];
  for (const [index, [name, options, expected, acts]] of table.entries()) {
    const before = await nameNow();
    service.fault(name, { path, times: 1, ...options });
    const newName = `Lily ${index}`;
    const answer = await service.ask(rename, { nick_name: newName }, token).catch(() => 'no answer');
    expect([name, answer]).toEqual([
      name,
      typeof expected === 'string' ? expected : expect.objectContaining(expected),
    ]);
    expect([name, await nameNow()]).toEqual([name, acts ? newName : before]);
  }
  expect(await service.ask(rename, { nick_name: 'Lily' }, token)).toMatchObject({ errcode: 0 });
});

test('an answer waits for a later one, and tokens change', async () => {
  await using service = await TestService.start();
  const token = await service.signUp('anna@example.com', 'secret');
  service.fault('reordered', { path: '/user/info', times: 1 });
  let isHeld = true;
  const held = service.ask('GET /user/info', {}, token).then(() => {
    isHeld = false;
  });
  await wait(100);
  expect(isHeld).toBe(true);
  await expect.poll(() => service.ask('GET /another').then(() => isHeld)).toBe(false);
  await held;

  service.fault('token_renewed');
  const renewed = await service.ask('GET /user/info', {}, token);
  expect(renewed.token).not.toBe(token);
  expect(await service.ask('GET /user/info', {}, String(renewed.token))).toMatchObject({ errcode: 0 });
});

test('what is said about data can be wrong in many ways', async () => {
  await using service = await TestService.start();
  const token = await service.signUp('anna@example.com', 'secret');
  const item = (name: string) => ({ id: 0, client_id: name, is_delete: 0, data: '{"a":1}' });
  const push = (...names: string[]) =>
    service.ask('POST /sync/push?data_type=2&last_server_time=0', { data: names.map(item) }, token);
  const pull = (query = {}) =>
    service.ask('GET /sync/batch_pull', { pull_pages: 1, todo_last_server_time: 5, ...query }, token);
  const { synced_id_list: ids } = (await push('a', 'b', 'c')) as unknown as { synced_id_list: number[] };
  const [a = 0, b = 0, c = 0] = ids;
  const { todo_last_server_time: clock } = await pull();
  const page = `${clock}.${clock}.${b}`;
  const next = () => pull({ pull_page: page });

  const table: readonly [FaultName, FaultOptions, () => Promise<object>, object][] = [
    ['pull_first', {}, () => push('a'), { errcode: -21 }],
    ['bad_ack', {}, () => push('a', 'b'), { synced_id_list: [a] }],
    ['bad_ack', { way: 'wrong' }, () => push('a', 'b'), { synced_id_list: [a, b + 1] }],
    ['bad_ack', { way: 'repeated' }, () => push('a', 'b'), { synced_id_list: [a, a] }],
    ['bad_ack', { way: 'swapped' }, () => push('a', 'b'), { client_id_list: ['b', 'a'] }],
    ['cursor_back', {}, () => push('a'), { last_server_time: -1 }],
    ['cursor_back', { kind: 2 }, pull, { todo_last_server_time: 4 }],
    ['bad_row', {}, pull, { todo_list: [{ id: a, data: '{"a' }, { data: '{"a":1}' }, { id: c }] }],
    ['small_pages', { size: 2 }, pull, { todo_list: [{ id: a }, { id: b }], todo_list_page: page }],
    ['broken_page', {}, next, { errcode: -10 }],
    ['broken_page', { way: 'same' }, next, { todo_list: [{ id: c }], todo_list_page: page }],
    ['broken_page', { way: 'empty' }, next, { todo_list: [], todo_list_page: '' }],
    ['loose', {}, () => pull({ todo_last_server_time: clock }), { errcode: '0', todo_list: null }],
  ];
  for (const [name, options, ask, expected] of table) {
    service.fault(name, { times: 1, ...options });
    expect([name, options, await ask()]).toMatchObject([name, options, expected]);
  }

  service.fault('old_service');
  const ofGroups = await service.ask('GET /sync/batch_pull', { note_group_last_server_time: 0 }, token);
  expect(Object.keys(ofGroups).sort()).toEqual([
    'errcode',
    'note_group_last_server_time',
    'note_group_list',
    'status',
  ]);
  service.fault('refused', { kind: 12 });
  expect(await pull()).toMatchObject({ errcode: 0 });
  expect(await pull({ course_last_server_time: 0 })).toMatchObject({ errcode: -10 });
});

test('notices get lost or come early, and streams fall silent or end', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  await using service = await TestService.start();
  const a = await service.signUp('anna@example.com', 'secret');
  const b = await service.logIn('anna@example.com', 'secret');
  const push = async (kind: number) => {
    const data = [{ id: 0, client_id: 'x', is_delete: 0, data: '{}' }];
    await service.ask(`POST /sync/push?data_type=${kind}&last_server_time=0`, { data }, a);
  };
  const [atA, atB] = [await listen(service, a), await listen(service, b)];
  service.fault('notice_lost', { kind: 2 });
  await push(2);
  service.fault('notice_early', { times: 1, seconds: 0.2 });
  await push(12);
  expect(atA.text).toBe(connected + notice(12));
  await expect.poll(() => atB.text).toBe(connected + notice(12));

  service.fault('stream_silent', { times: 1 });
  for (const _ of ['silent', 'heard']) vi.advanceTimersByTime(25_000);
  await expect.poll(() => (atA.text + atB.text).match(/: ping/g)).toHaveLength(3);
  service.fault('stream_cut');
  await expect.poll(() => atA.isOver && atB.isOver).toBe(true);
  const next = await listen(service, a);
  await expect.poll(() => next.isOver).toBe(true);
});
