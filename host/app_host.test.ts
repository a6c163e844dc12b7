/*
 * Runs a host on a real port and checks who is let in, what it serves and when it ends. Page
 * requests and sockets are sent with chosen cookies, origins and host names, and the last two
 * tests turn to strangers: one in the host's place, and many who connect and stay silent. Waiting
 * times are moved by hand through the device's clock where a test depends on them.
 */
import { once } from 'node:events';
import { writeFile } from 'node:fs/promises';
import { connect } from 'node:net';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { WebSocketServer } from 'ws';
import { connectToHost } from '../src/platform/remote/connect_to_host.ts';
import { hostAddressOf, openSocket } from './testing/host_address.ts';
import { frameOfNothing } from './testing/stand_ins.ts';
import { createTestDevice } from './testing/test_device.ts';
import { startTestHost, type TestHost } from './testing/test_host.ts';

/** Gives the first thing that a window would hear. */
async function hear(host: TestHost, path: string, headers: Record<string, string>): Promise<unknown> {
  const socket = openSocket(host.address.port, path, { host: host.address.host, ...headers });
  // `once` rejects when the socket reports an error, as it does for a refused connection; that
  // becomes null below.
  const heard = await once(socket, 'message').catch(() => []);
  socket.terminate();
  return Buffer.isBuffer(heard[0]) ? heard[0].toString() : null;
}

test('only a window that was given the key gets at the data, and no cookie is enough', async () => {
  await using host = await startTestHost();
  const { address, cookie } = host;
  const good = { cookie, origin: address.origin };
  // The address carries the key and the countersign, joined by a dot. A window sends the first and
  // the host has to greet it with the second, which shows that the host knows the address too.
  const [key = '', countersign] = (address.searchParams.get('key') ?? '').split('.');
  expect(await host.get('/', good)).toMatchObject({ status: 200, body: 'the page' });
  expect(await hear(host, `/?key=${key}`, good)).toBe(countersign);

  const refused = {
    'another cookie': { ...good, cookie: `${cookie}x` },
    'a page of another server on this machine': { ...good, origin: 'http://calendar.localhost:1' },
    'the name of another start': { cookie, host: `calendar.localhost:${address.port}` },
    'another name for this machine': { ...good, host: `evil.example:${address.port}` },
  };
  for (const [why, headers] of Object.entries(refused)) {
    for (const path of ['/', '/assets/app.js']) {
      expect(await host.get(path, headers), why).toMatchObject({ status: 403 });
    }
    if (why !== 'another cookie') expect(await hear(host, `/?key=${key}`, headers), why).toBeNull();
  }
  // Cookie and origin are right here, so it is the key alone that is lacking.
  for (const path of ['/', '/?key=', `/?key=${countersign}`]) {
    expect(await hear(host, path, good), path).toBeNull();
  }
  const elsewhere = { host: 'evil.example' };
  expect(await host.get(`/${address.search}`, elsewhere)).toMatchObject({ status: 403 });
  expect(await host.get(`/?key=${key}`)).toMatchObject({ status: 403 });
});

test('the address opens the app in a second browser too, and no path leaves the front end', async () => {
  await using host = await startTestHost();
  await writeFile(join(host.device.dataFolder, 'secret'), 'the secret');
  const { address, cookie } = host;
  const second = await host.get(`/${address.search}`);
  expect(second).toMatchObject({ status: 200, body: 'the page' });
  // `String` joins the two cookies of the header with a comma.
  expect(String(second.headers['set-cookie'])).toBe(
    `${cookie}; Path=/; HttpOnly; SameSite=Lax,look=dark; Path=/; SameSite=Strict`,
  );

  const script = await host.get('/assets/app.js', { cookie });
  expect(script.body).toBe('the script');
  expect(script.headers['content-type']).toContain('text/javascript');
  // Covers an unknown path, ways out of the folder, plain and with encoded slashes, and `%zz`,
  // which cannot be decoded.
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
  // The host has noticed the closed window once it sets a timer. If the clock moved before that,
  // the time would not count towards the wait.
  await vi.waitFor(() => expect(waits).toHaveBeenCalled(), 30_000);
  // This request prolongs the wait: 10 seconds are no longer enough, 40 in all are.
  await host.get(`/${host.address.search}`);
  clock.advance(10_000);
  expect(host.hasEnded()).toBe(false);
  clock.advance(30_000);
  expect(host.hasEnded()).toBe(true);
});

test('a window tells nothing to a stranger who has taken the port', async () => {
  await using device = await createTestDevice();
  const heard = vi.fn();
  const server = new WebSocketServer({ port: 0, host: '127.0.0.1' });
  onTestFinished(() => void server.close());
  await once(server, 'listening');
  const bound = server.address();
  const port = typeof bound === 'object' ? bound?.port : '';
  const address = hostAddressOf(`http://x.calendar.localhost:${port}/?key=key.countersign`);
  // One stranger repeats the window's key instead of giving the countersign, the other stays
  // silent until the time is up. The window must give up on both without having sent anything.
  for (const greeting of ['key', null]) {
    server.once('connection', socket => {
      socket.on('message', heard);
      if (greeting) socket.send(greeting);
      else device.clock.advance(10_000);
    });
    await expect(connectToHost(address, frameOfNothing, device)).rejects.toThrow('closed');
  }
  expect(heard).not.toHaveBeenCalled();
});

test('strangers who connect and say nothing make room for a window', async () => {
  await using host = await startTestHost();
  const port = Number(host.address.port);
  const idle = Array.from({ length: 300 }, () => connect(port, '127.0.0.1').on('error', () => {}));
  // The host has to close at least the first 200 of the 300. Without `resume`, unread data could
  // hold back `close`.
  await Promise.all(idle.slice(0, 200).map(socket => once(socket.resume(), 'close')));
  expect((await host.openWindow()).windows.role).toBe('owner');
  for (const socket of idle) socket.destroy();
});
