import { expect, test } from 'vitest';
import { ManualClock } from '../../host/testing/manual_clock.ts';
import { sentForm, TestService } from '../../tests/servers/test_service.ts';
import { day, hour, minute } from '../service_clock.ts';

test('nobody tries many passwords, accounts or addresses', async () => {
  const clock = new ManualClock(Date.UTC(2026, 0, 1));
  await using service = await TestService.start({ clock });
  const errcodes = async (count: number, request: string, fields: (index: number) => object) => {
    const answers = Array.from({ length: count }, (_, index) => service.ask(request, fields(index)));
    return (await Promise.all(answers)).map(({ errcode }) => errcode);
  };
  const countOf = (codes: readonly number[], wanted: number) => codes.filter(code => code === wanted).length;
  const email = 'anna@example.com';
  const stranger = (index: number) => ({ email: `${index}@example.com`, password: sentForm('secret') });
  await service.signUp(email, 'secret');

  // All at once: none may pass before the others have failed.
  const wrong = await errcodes(12, 'POST /user/login/email', () => ({ email, password: sentForm('guess') }));
  expect([countOf(wrong, -3), countOf(wrong, -26)]).toEqual([10, 2]);
  expect(await service.logIn(email, 'secret')).toBe('undefined');
  const unknown = await errcodes(40, 'POST /user/login/email', stranger);
  expect([countOf(unknown, -2), countOf(unknown, -26)]).toEqual([37, 3]);
  clock.advance(15 * minute);
  expect(await service.logIn(email, 'secret')).not.toBe('undefined');

  const checks = await errcodes(31, 'GET /user/check/email', stranger);
  expect([countOf(checks, 0), countOf(checks, -26)]).toEqual([30, 1]);

  const send = () => service.ask('POST /user/email_code', { email, from: '4' });
  expect([(await send()).errcode, (await send()).errcode]).toEqual([0, -26]);
  const sent = await errcodes(20, 'POST /user/email_code', index => ({ ...stranger(index), from: '1' }));
  expect([countOf(sent, 0), countOf(sent, -7)]).toEqual([17, 3]);

  // An address gets ten codes a day from one place. Two were sent above.
  clock.advance(hour);
  const ofDay: number[] = [];
  for (let index = 0; index < 10; index++) {
    ofDay.push((await send()).errcode);
    clock.advance(minute);
  }
  expect([countOf(ofDay, 0), countOf(ofDay, -26)]).toEqual([8, 2]);
  clock.advance(day);
  expect(await send()).toMatchObject({ errcode: 0 });
});

test('its owner gets in while strangers from everywhere guess a password, and few of their guesses count', async () => {
  await using service = await TestService.start({ isBehindProxy: true });
  const email = 'anna@example.com';
  const at = (place: string, request: string, fields: object) =>
    service.ask(request, fields, '', { 'x-forwarded-for': place });
  const logIn = (place: string, password: string, device_id = '') =>
    at(place, 'POST /user/login/email', { email, password: sentForm(password), device_id });
  await service.signUp(email, 'secret');
  expect(await logIn('10.1.0.1', 'secret', 'laptop')).toMatchObject({ errcode: 0 });
  const places = Array.from({ length: 300 }, (_, index) => `10.2.${index >> 8}.${index & 255}`);
  const guesses = await Promise.all(places.map(place => logIn(place, 'guess')));
  expect(guesses.filter(({ errcode }) => errcode === -3)).toHaveLength(30);
  const askForCode = (place: string, device_id = '') =>
    at(place, 'POST /user/email_code', { email, from: '3', device_id });
  for (const place of places.slice(0, 15)) expect(await askForCode(place)).toMatchObject({ errcode: 0 });

  // Somebody in the owner's own network guesses, too.
  await Promise.all(Array.from({ length: 60 }, () => logIn('10.1.0.2', 'guess')));
  // The owner still gets in on a device that the account knows.
  expect(await logIn('10.1.0.2', 'secret', 'laptop')).toMatchObject({ errcode: 0 });
  expect(await logIn('10.1.0.3', 'secret', 'new phone')).toMatchObject({ errcode: -26 });
  expect(await askForCode('10.1.0.3')).toMatchObject({ errcode: 0 });
  const code = service.codeFor(email);
  const reset = { type: 'email', account: email, code, password: sentForm('new') };
  // Strangers may fill the mailbox only so far.
  const codes = await Promise.all(places.slice(15).map(place => askForCode(place)));
  expect(codes.filter(({ errcode }) => errcode === 0)).toHaveLength(83);
  expect(await askForCode('10.1.0.2', 'laptop')).toMatchObject({ errcode: 0 });
  expect(await at('10.1.0.3', 'POST /user/update/password', reset)).toMatchObject({ errcode: 0 });
});
