import { setTimeout as wait } from 'node:timers/promises';
import { expect, test } from 'vitest';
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
