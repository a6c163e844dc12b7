import { once } from 'node:events';
import { cp, mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { connect, type TLSSocket } from 'node:tls';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { loadOwnCertificate } from './own_certificate.ts';
import { readSettings } from './settings.ts';
import { startService } from './start_service.ts';

let folder: string;
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'service-'));
});
afterEach(() => rm(folder, { recursive: true }));

test('the environment says how the service is started', async () => {
  const settings = await readSettings({
    DATA_FOLDER: folder,
    HOST: '0.0.0.0',
    BEHIND_PROXY: '1',
    PUBLIC_URL: 'https://calendar.example.com/',
    SMTP_URL: 'smtp://127.0.0.1:1025',
    MAIL_FROM: 'calendar@example.com',
    MODEL_URL: 'http://127.0.0.1:11434/v1/',
  });
  expect(settings).toMatchObject({
    options: {
      database: join(folder, 'service.db'),
      host: '0.0.0.0',
      ports: [8470],
      isBehindProxy: true,
      publicUrl: 'https://calendar.example.com',
      model: { url: 'http://127.0.0.1:11434/v1', context: 16_000 },
    },
    fingerprint: null,
  });
  expect(settings.options.tls).toBeUndefined();
  for (const [wrong, named] of [
    [{ PORT: 'web' }, 'PORT'],
    [{ HOST: 'http://0.0.0.0' }, 'HOST'],
    [{ BEHIND_PROXY: 'true' }, 'BEHIND_PROXY'],
    [{ DATABASE_URL: 'mysql://localhost/calendar' }, 'DATABASE_URL'],
    [{ ACCOUNT_SIZE: '2 GB' }, 'ACCOUNT_SIZE'],
    [{ SIGN_UP: 'no' }, 'SIGN_UP'],
    [{ MAIL_FROM: 'calendar@example.com' }, 'SMTP_URL'],
    [{ SMS_URL: 'sms.example.com' }, 'SMS_URL'],
    [{ PICTURES: 'no' }, 'PICTURES'],
    [{ TLS_CERT: 'missing.pem', TLS_KEY: 'missing.pem' }, 'TLS_CERT'],
    [{ SMTP_URL: 'smtp://127.0.0.1:1025' }, 'MAIL_FROM'],
    [{ TLS_KEY: 'key.pem' }, 'TLS_CERT'],
    // Questions would cross the network in plain text.
    [{ MODEL_URL: 'http://192.168.1.5:11434/v1' }, 'MODEL_URL'],
    [{ SPEECH_URL: 'http://192.168.1.5:8000/v1' }, 'SPEECH_URL'],
    [{ PUBLIC_URL: 'calendar.example.com' }, 'PUBLIC_URL'],
    [{ REPORT_TOKEN: 'password' }, 'REPORT_TOKEN'],
  ] as const) {
    await expect(readSettings({ DATA_FOLDER: folder, ...wrong })).rejects.toThrow(named);
  }
});

test('other computers know the service by the certificate that it keeps', async () => {
  const env = { DATA_FOLDER: folder, HOST: '0.0.0.0' };
  const { options, fingerprint } = await readSettings(env);
  const service = await startService({ ...options, ports: [0] });
  expect(await shownBy(service.address)).toBe(fingerprint);
  await service.stop();
  expect((await readSettings(env)).fingerprint).toBe(fingerprint);
  // Apps know in the same way a certificate that a home has signed itself.
  const path = join(folder, 'certificate.pem');
  const given = await readSettings({ DATA_FOLDER: folder, TLS_CERT: path, TLS_KEY: path });
  expect(given.fingerprint).toBe(fingerprint);
});

test('a renewed certificate counts without a restart', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  const [path, renewed] = [join(folder, 'certificate.pem'), join(folder, 'renewed')];
  await loadOwnCertificate(folder);
  await loadOwnCertificate(renewed);
  const env = { DATA_FOLDER: folder, TLS_CERT: path, TLS_KEY: path };
  const { options, fingerprint } = await readSettings(env);
  const service = await startService({ ...options, ports: [0] });
  expect(await shownBy(service.address)).toBe(fingerprint);
  await cp(join(renewed, 'certificate.pem'), path);
  vi.advanceTimersByTime(60_000);
  expect(await shownBy(service.address)).toBe((await readSettings(env)).fingerprint);
  await service.stop();
});

/** The fingerprint of the certificate. */
async function shownBy(address: string): Promise<string> {
  const socket: TLSSocket = connect({ port: Number(new URL(address).port), rejectUnauthorized: false });
  await once(socket, 'secureConnect');
  const shown = socket.getPeerCertificate().fingerprint256;
  socket.destroy();
  return shown.replaceAll(':', '').toLowerCase();
}
