import { expect, test } from 'vitest';
import { ManualClock } from '../host/testing/manual_clock.ts';
import { connected, listen, notice } from '../tests/servers/notice_listener.ts';
import { PostgresServer } from '../tests/servers/postgres_server.ts';
import { sentForm, TestService } from '../tests/servers/test_service.ts';
import { codes } from './sync/kinds.ts';

const email = 'anna@example.com';
const password = sentForm('secret');

test.skipIf(!PostgresServer.isInstalled)('two processes on one database are one service', async () => {
  await using postgres = await PostgresServer.start();
  const options = { database: await postgres.makeDatabase(), clock: new ManualClock(Date.UTC(2026, 0, 1)) };
  const both = await Promise.all([TestService.start(options), TestService.start(options)]);
  await using first = both[0];
  await using second = both[1];

  // They sign up in the same second.
  const others = ['ben', 'eve', 'tom', 'amy'].map(name => `${name}@example.com`);
  const tokens = await Promise.all(others.map((other, index) => both[index % 2]?.signUp(other, 'secret')));
  expect(tokens).not.toContain('undefined');

  await first.ask('POST /user/email_code', { email, from: '1' });
  const signUp = { email, password, code: first.codeFor(email) };
  const a = String((await second.ask('POST /user/signup/email', signUp)).token);
  const b = await first.logIn(email, 'secret');
  const heard = await listen(first, b);
  await expect.poll(() => heard.text).toBe(connected);
  const push = (client_id: string) => {
    const data = [{ id: 0, client_id, is_delete: 0, data: '{}' }];
    return second.ask(`POST /sync/push?data_type=${codes.todo}&last_server_time=0`, { data }, a);
  };
  await push('milk');
  await expect.poll(() => heard.text).toBe(connected + notice(codes.todo));

  // All connections end, as with an update of PostgreSQL.
  await Promise.allSettled([postgres.restart(), ...Array.from({ length: 20 }, () => push('tea'))]);
  await expect.poll(async () => (await push('tea').catch(() => null))?.errcode).toBe(0);
  await expect.poll(() => heard.text.split(notice(codes.todo)).length).toBeGreaterThan(2);
});
