import { once } from 'node:events';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { connect, type TLSSocket } from 'node:tls';
import { afterEach, beforeEach, expect, test } from 'vitest';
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
  const socket: TLSSocket = connect({
    port: Number(new URL(service.address).port),
    rejectUnauthorized: false,
  });
  await once(socket, 'secureConnect');
  const shown = socket.getPeerCertificate().fingerprint256;
  socket.destroy();
  await service.stop();
  expect(fingerprint).toBe(shown.replaceAll(':', '').toLowerCase());
  expect((await readSettings(env)).fingerprint).toBe(fingerprint);
  // So do those that a home has signed itself.
  const path = join(folder, 'certificate.pem');
  const given = await readSettings({ DATA_FOLDER: folder, TLS_CERT: path, TLS_KEY: path });
  expect(given.fingerprint).toBe(fingerprint);
});
