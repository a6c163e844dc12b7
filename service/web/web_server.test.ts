import { expect, test } from 'vitest';
import { ManualClock } from '../../host/testing/manual_clock.ts';
import { sentForm, TestService } from '../../tests/servers/test_service.ts';
import { day } from '../service_clock.ts';

const email = 'anna@example.com';
const password = sentForm('secret');
const code = '123456';

test('what is not as it should be is refused', async () => {
  await using service = await TestService.start();
  const token = await service.signUp(email, 'secret');
  const refusals: readonly [string, object, number][] = [
    ['GET /user/unknown', {}, -1],
    ['GET /user/check/email', { email: 'anna' }, -1],
    ['GET /user/check/phone', { phone: '+8613800000000' }, -1],
    ['POST /user/email_code', { email: 'a@example.com, b@example.com', from: '1' }, -1],
    ['POST /user/email_code', { email: 'a@example.com\r\nBcc: b@example.com', from: '1' }, -1],
    ['POST /user/email_code', { email, from: '2' }, -1],
    ['POST /user/email_code', { email, from: '1' }, -8],
    ['POST /user/email_code', { email: 'ben@example.com', from: '3' }, -2],
    ['POST /user/signup/email', { email: 'ben@example.com', password: 'secret', code }, -1],
    ['POST /user/signup/email', { email: 'ben@example.com', password, code }, -25],
    ['POST /user/login/email', { email: { $ne: '' }, password }, -1],
    ['POST /user/login/email', [email, password], -20],
    ['POST /user/login/email', { email, password, device_model: 'x'.repeat(100_000) }, -20],
    ['POST /user/update/password', { type: 'id', account: 1, code, password }, -1],
    ['POST /user/update/nickname', { nick_name: '名'.repeat(31) }, -1],
    ['POST /user/update/nickname', { nick_name: 'a\0b' }, -1],
    ['POST /user/update/settings', {}, -1],
    ['POST /user/update/settings', { app_notify: 2 }, -1],
    ['POST /user/update/settings', { birthday: 'soon' }, -1],
    // There is no mail server.
    ['POST /user/update/settings', { email_notify: 1 }, -1],
    ['GET /report/action', { action: 3 }, -1],
  ];
  for (const [request, fields, errcode] of refusals) {
    const isOfUser = request.includes('/update/');
    const answer = await service.ask(request, fields, isOfUser ? token : '');
    expect({ request, fields, errcode: answer.errcode }).toEqual({ request, fields, errcode });
    expect(answer.errmsg).toMatch(/\p{Script=Han}/u);
  }
});

test('a session is over with a wrong token, and after 90 days without use', async () => {
  const clock = new ManualClock(Date.UTC(2026, 0, 1));
  await using service = await TestService.start({ clock });
  const token = await service.signUp(email, 'secret');
  const over = { status: 401, errcode: -11, errmsg: '登录状态已过期，请重新登录' };
  expect(await service.ask('GET /user/info')).toEqual(over);
  expect(await service.ask('POST /user/delete', { password }, `${token}x`)).toEqual(over);
  for (const days of [60, 60]) {
    clock.advance(days * day);
    expect(await service.ask('GET /user/info', {}, token)).toMatchObject({ errcode: 0 });
  }
  clock.advance(90 * day);
  expect(await service.ask('GET /user/info', {}, token)).toEqual(over);
});

test('long answers are compressed for whoever can read that', async () => {
  await using service = await TestService.start();
  const token = await service.signUp(email, 'secret');
  const rows = Array.from({ length: 50 }, (_, row) => ({
    id: 0,
    client_id: `${row}`,
    is_delete: 0,
    data: '{"content":"买票"}',
  }));
  await service.ask('POST /sync/push?data_type=2&last_server_time=0', { data: rows }, token);
  const pull = async (encoding: string) => {
    const headers = { authorization: `Bearer ${token}`, 'accept-encoding': encoding };
    const response = await fetch(`${service.address}/1.0/sync/batch_pull?todo_last_server_time=0`, {
      headers,
    });
    return { length: Number(response.headers.get('content-length')), text: await response.text() };
  };
  const [plain, compressed] = [await pull('identity'), await pull('gzip, br')];
  expect(compressed.text).toBe(plain.text);
  expect(plain.length).toBe(Buffer.byteLength(plain.text));
  expect(compressed.length).toBeLessThan(plain.length / 5);
});
