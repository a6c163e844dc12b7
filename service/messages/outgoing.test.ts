import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import { SMTPServer } from 'smtp-server';
import { expect, onTestFinished, test } from 'vitest';
import { sentForm, TestService } from '../../tests/servers/test_service.ts';
import { Outgoing } from './outgoing.ts';

const email = 'anna@example.com';
const phone = '13800000000';

test('codes go out by mail and text message, and leave no trace in the output', async () => {
  const mails: { readonly to: readonly string[]; readonly text: string }[] = [];
  const server = new SMTPServer({
    authOptional: true,
    disabledCommands: ['STARTTLS'],
    closeTimeout: 10,
    async onData(stream, { envelope }, done) {
      mails.push({ to: envelope.rcptTo.map(({ address }) => address), text: await text(stream) });
      done();
    },
  });
  const listener = server.listen(0, '127.0.0.1');
  await once(listener, 'listening');
  const messages: unknown[] = [];
  let status = 200;
  const gateway = createServer(async (request, response) => {
    messages.push(JSON.parse(await text(request)));
    response.writeHead(status).end();
  }).listen(0, '127.0.0.1');
  await once(gateway, 'listening');
  onTestFinished(() => void gateway.close());

  const printed: string[] = [];
  await using service = await TestService.start({
    mail: {
      server: `smtp://127.0.0.1:${(listener.address() as AddressInfo).port}`,
      from: 'calendar@example.com',
    },
    smsUrl: `http://127.0.0.1:${(gateway.address() as AddressInfo).port}/`,
    print: line => printed.push(line),
  });
  const token = await service.signUp(email, 'secret');
  const code = service.codeFor(email);
  const [mail] = mails;
  expect(mail?.to).toEqual([email]);
  const body = Buffer.from(mail?.text.split('\r\n\r\n')[1] ?? '', 'base64').toString();
  expect(body).toBe(`您的验证码是 ${code}，10 分钟内有效。如非本人操作，请忽略。`);

  status = 500;
  expect(await service.ask('POST /user/sms_code', { phone, from: '4' })).toMatchObject({ errcode: -6 });
  status = 200;
  expect(await service.ask('POST /user/sms_code', { phone, from: '4' })).toMatchObject({ errcode: 0 });
  expect(messages.at(-1)).toEqual({ phone, text: body.replace(code, service.codeFor(phone)) });

  await new Promise<void>(resolve => server.close(resolve));
  expect(await service.ask('POST /user/email_code', { email, from: '3' })).toMatchObject({ errcode: -23 });
  expect(printed).toContainEqual(expect.stringMatching(/^A code was not sent: no answer/));
  await service.ask('GET /user/check/email', { email }, token);
  await service.ask(`GET /user/${email}`);
  const secrets = [email, phone, token, code, service.codeFor(phone), sentForm('secret')];
  expect(secrets.filter(secret => printed.join('\n').includes(secret))).toEqual([]);
});

test('a service for others never shows their codes', async () => {
  const shown: unknown[] = [];
  const mail = { server: 'smtp://127.0.0.1:1', from: 'calendar@example.com' };
  const show = (sign: unknown) => void shown.push(sign);
  await expect(new Outgoing({ mail }, show, show).sendCode('phone', phone, '123456')).rejects.toThrow();
  expect(shown.splice(0)).toEqual(['A code was not sent: SMS_URL is not set']);
  await new Outgoing({}, show, () => {}).sendCode('phone', phone, '123456');
  expect(shown).toEqual([expect.stringContaining('123456')]);
});
