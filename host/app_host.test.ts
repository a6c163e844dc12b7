import { once } from 'node:events';
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { startTestHost, type TestHost } from './testing/test_host.ts';

async function canConnect(host: TestHost, headers: Record<string, string>): Promise<boolean> {
  const socket = host.openSocket(headers);
  const isOpen = await once(socket, 'open').then(
    () => true,
    () => false,
  );
  socket.terminate();
  return isOpen;
}

test('only a browser that was given the key gets the page, its files and the connection', async () => {
  await using host = await startTestHost();
  const { address, cookie } = host;
  const good = { cookie, origin: address.origin };
  expect(await host.get('/', good)).toMatchObject({ status: 200, body: 'the page' });
  expect(await canConnect(host, good)).toBe(true);

  const refused = {
    'no cookie': { origin: address.origin },
    'another cookie': { ...good, cookie: `${cookie}x` },
    'a page of another server on this machine': { ...good, origin: 'http://calendar.localhost:1' },
    'another name for this machine': { ...good, host: `evil.example:${address.port}` },
  };
  for (const [why, headers] of Object.entries(refused)) {
    for (const path of ['/', '/assets/app.js']) {
      expect(await host.get(path, headers), why).toMatchObject({ status: 403 });
    }
    expect(await canConnect(host, headers), why).toBe(false);
  }
  const elsewhere = { host: 'evil.example' };
  expect(await host.get(`/${address.search}`, elsewhere)).toMatchObject({ status: 403 });
  expect(await host.get('/?key=', {})).toMatchObject({ status: 403 });
});

test('the address opens the app in a second browser too, and no path leaves the front end', async () => {
  await using host = await startTestHost();
  await writeFile(join(host.device.dataFolder, 'secret'), 'the secret');
  const { address, cookie } = host;
  const second = await host.get(`/${address.search}`);
  expect(second).toMatchObject({ status: 200, body: 'the page' });
  expect(String(second.headers['set-cookie'])).toContain(`${cookie}; Path=/; HttpOnly; SameSite=Strict`);

  const script = await host.get('/assets/app.js', { cookie });
  expect(script.body).toBe('the script');
  expect(script.headers['content-type']).toContain('text/javascript');
  for (const path of ['/gallery/look', '/../secret', '/assets/..%2f..%2fsecret', '//', '/%zz']) {
    expect((await host.get(path, { cookie })).body, path).toBe('the page');
  }
});

test('ends when the last window is closed, and not while one is opening', async () => {
  await using host = await startTestHost();
  const { clock } = host.device;
  (await host.openWindow()).disconnect(true);
  const again = await host.openWindow();
  clock.advance(10_000);
  expect(host.hasEnded()).toBe(false);

  // A second start asks for the page, and its browser takes a while.
  const waits = vi.spyOn(clock, 'after');
  again.disconnect(true);
  await vi.waitFor(() => expect(waits).toHaveBeenCalled(), 30_000);
  await host.get(`/${host.address.search}`);
  clock.advance(10_000);
  expect(host.hasEnded()).toBe(false);
  clock.advance(30_000);
  expect(host.hasEnded()).toBe(true);
});
