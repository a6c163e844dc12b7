/*
 * Checks which of several windows holds the databases, and what becomes of writes, messages,
 * requests, sign-ins and the tray when a window hands over or loses its connection. Each test has
 * its own host, which `await using` disposes of at the end. After `disconnect()` a window comes
 * back by itself; after `disconnect(true)` it stays away. The host's time limits run on a clock
 * that the tests move by hand, while the 30_000 given to `waitFor` are real milliseconds.
 */
import { expect, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import { startTestHost } from '../../host/testing/test_host.ts';
import type { DatabaseSchema } from '../../src/platform/sqlite.ts';

const schema: DatabaseSchema = {
  version: 1,
  upgrade: async runner => {
    await runner.execute('CREATE TABLE notes (text TEXT)');
  },
};

const insert = 'INSERT INTO notes VALUES (?)';
const never = new Promise<never>(() => {});

test('one window owns the data until another takes over, and what it still had to write is kept', async () => {
  await using host = await startTestHost();
  const first = await host.openWindow();
  const second = await host.openWindow();
  expect([first.windows.role, second.windows.role]).toEqual(['owner', 'guest']);
  const notes = await first.databases.open('notes.db', schema);
  await expect(second.databases.open('notes.db', schema)).rejects.toMatchObject({ kind: 'closed' });

  // Runs while the first window still has the role: the host waits for it in `finishWrites` before
  // it releases the databases and lends them to the second. So this insert is accepted, and is in
  // the file when the second one opens it.
  first.windows.beforeHandOver(async () => {
    await notes.execute(insert, ['last words']);
  });
  await second.windows.takeOver();
  expect(second.windows.role).toBe('owner');
  // The host tells the former owner of its new role without waiting for it, so this may be heard a
  // little after `takeOver` has resolved.
  await vi.waitFor(() => expect(first.windows.role).toBe('guest'), 30_000);
  await expect(notes.execute(insert, ['too late'])).rejects.toMatchObject({ kind: 'closed' });
  const taken = await second.databases.open('notes.db', schema);
  expect(await taken.query('SELECT text FROM notes')).toEqual([{ text: 'last words' }]);

  // Back to the first one, whose database opens again by itself.
  await first.windows.takeOver();
  expect(await notes.query('SELECT text FROM notes')).toEqual([{ text: 'last words' }]);
});

test('the role waits for an owner as long as it is at work, and not for one that is silent', async () => {
  await using host = await startTestHost();
  const { clock } = host.device;
  const first = await host.openWindow();
  const second = await host.openWindow();
  const notes = await first.databases.open('notes.db', schema);
  // Ten rounds of one second are twice the five seconds of silence that the host allows. Each
  // query marks the owner as at work and sets the count of silent seconds back to 0, so the last
  // write still gets in.
  first.windows.beforeHandOver(async () => {
    for (let round = 0; round < 10; round++) {
      await notes.query('SELECT text FROM notes');
      clock.advance(1_000);
    }
    await notes.execute(insert, ['last words']);
  });
  await second.windows.takeOver();
  const taken = await second.databases.open('notes.db', schema);
  expect(await taken.query('SELECT text FROM notes')).toEqual([{ text: 'last words' }]);

  // This owner asks for nothing while it hangs. The silent seconds count 1, 2, 3, 4, 5, and then
  // the host takes the databases back all the same.
  second.windows.beforeHandOver(() => never);
  const ticking = setInterval(() => clock.advance(1_000), 10);
  await first.windows.takeOver();
  clearInterval(ticking);
  expect(first.windows.role).toBe('owner');
});

test('a window inherits from one that vanished in the middle of a transaction', async () => {
  await using host = await startTestHost();
  const crashing = await host.openWindow();
  const next = await host.openWindow();
  const notes = await crashing.databases.open('notes.db', schema);
  await notes.execute(insert, ['whole']);
  // Resolves as soon as the insert is done inside the transaction. The work then hangs, so the
  // transaction is neither committed nor rolled back when the connection goes.
  await new Promise<void>(resolve => {
    void notes.transaction(async runner => {
      await runner.execute(insert, ['half']);
      resolve();
      await never;
    });
  });

  // Closing the connection releases the databases of this window, which rolls the open transaction
  // back, before they are offered to the next one.
  crashing.disconnect(true);
  await vi.waitFor(() => expect(next.windows.role).toBe('owner'), 30_000);
  const inherited = await next.databases.open('notes.db', schema);
  expect(await inherited.query('SELECT text FROM notes')).toEqual([{ text: 'whole' }]);
});

test('a window that returns after another one had the data has to start anew', async () => {
  await using host = await startTestHost();
  const first = await host.openWindow();
  const notes = await first.databases.open('notes.db', schema);
  first.disconnect(true);
  const second = await host.openWindow();
  await vi.waitFor(() => expect(second.windows.role).toBe('owner'), 30_000);
  second.disconnect(true);

  // It reports that it was the owner, but the last owner was the second window. So it gets no
  // offer even with the role free, and the fresh window below gets it instead.
  first.returnToHost();
  await expect(notes.execute(insert, ['from an old copy'])).rejects.toMatchObject({ kind: 'closed' });
  expect(first.windows.role).toBe('guest');
  expect((await host.openWindow()).windows.role).toBe('owner');
});

test('after a break the connection comes back: calls under way fail, later ones work', async () => {
  await using host = await startTestHost();
  const { disconnect, databases, preferences, windows } = await host.openWindow();
  const notes = await databases.open('notes.db', schema);
  const underWay = notes.transaction(async runner => {
    await runner.execute(insert, ['half']);
    // Breaks the connection between the two inserts. The host rolls `half` back, and the second
    // insert must not slip through on the new connection as a write of its own.
    disconnect();
    await runner.execute(insert, ['other half']);
  });
  await expect(underWay).rejects.toMatchObject({ name: 'SqlError', kind: 'closed' });
  // The window returns under the same id and was the last to own the data, so it gets the role
  // again and `notes` can still be used.
  expect(await notes.query('SELECT text FROM notes')).toEqual([]);
  await preferences.write({ theme: 'dark' });
  expect([preferences.getString('theme'), windows.role]).toEqual(['dark', 'owner']);
  expect(windows.isConnected.value).toBe(true);

  disconnect(true);
  await expect(notes.query('SELECT 1')).rejects.toMatchObject({ kind: 'closed' });
  await expect(preferences.write({ theme: 'light' })).rejects.toMatchObject({ name: 'DisconnectedError' });
  // Reading works without a connection, from what the window holds; the refused write has not
  // changed it.
  expect([preferences.getString('theme'), windows.isConnected.value]).toEqual(['dark', false]);
});

test('windows answer one another and see the same preferences', async () => {
  await using host = await startTestHost();
  const owner = await host.openWindow();
  const guest = await host.openWindow();
  owner.windows.answer(async (message, from) => {
    if (message === 'fail') throw new Error('failed there');
    return { message, from };
  });
  const message = { type: 'done', ids: [1, 2], picture: new Uint8Array([9]) };
  expect(await guest.windows.send('owner', message)).toEqual({ message, from: guest.windows.id });
  await expect(guest.windows.send(owner.windows.id, 'fail')).rejects.toThrow('failed there');
  await expect(owner.windows.send(guest.windows.id, 'hello')).rejects.toThrow();
  await expect(owner.windows.send('nobody', 'hello')).rejects.toThrow('nobody');

  await owner.preferences.write({ theme: 'dark' });
  await vi.waitFor(() => expect(guest.preferences.getString('theme')).toBe('dark'), 30_000);
});

test('whoever asks a file that cannot be opened hears why, however late', async () => {
  await using host = await startTestHost();
  const { databases } = await host.openWindow();
  await (await databases.open('notes.db', { ...schema, version: 2 })).close();
  const notes = databases.openWhenUsed('notes.db', schema);
  const heard: Promise<unknown>[] = [];
  for (let time = 0; time < 10; time++) {
    heard.push(notes.query('SELECT text FROM notes').catch(error => error.kind));
    // Lets other work run between two queries, so that they are spread over the time in which the
    // file is being opened and has failed to open.
    await new Promise(setImmediate);
  }
  expect(new Set(await Promise.all(heard))).toEqual(new Set(['newer']));
});

test('a photo goes out in pieces, and arrives whole or not at all', async () => {
  await using host = await startTestHost();
  const { http } = await host.openWindow();
  const { requests } = host.device.http;
  host.device.http.on('POST https://example.com/', () => ({}));
  // The pattern repeats after 251 bytes, out of step with pieces whose size is a power of two:
  // byte 256 holds 5, not 0. A lost or swapped piece thus shows.
  const photo = Uint8Array.from({ length: 1_000_000 }, (_, at) => at % 251);
  const sent = vi.spyOn(WebSocket.prototype, 'send');
  const request = { method: 'POST', url: 'https://example.com/', body: photo };
  await http.send(request);
  expect(Buffer.compare(photo, requests[0]?.body as Uint8Array)).toBe(0);
  expect(Math.max(...sent.mock.calls.map(([message]) => (message as Uint8Array).length))).toBeLessThan(
    300_000,
  );

  const stop = new AbortController();
  const stopped = http.send({ ...request, signal: stop.signal });
  stop.abort();
  await expect(stopped).rejects.toMatchObject({ kind: 'canceled' });
  expect(requests).toHaveLength(1);
});

test('a sign-in in the browser ends with the window that waits for it', async () => {
  await using host = await startTestHost();
  const { links } = host.device;
  const window = await host.openWindow();
  const answered = window.browserSignIns.signIn('https://login.example.com/');
  await expect.poll(() => links.opened.length).toBe(1);
  const wayBack = (page = '') => {
    const { searchParams } = new URL(page);
    return `${searchParams.get('redirect_uri')}/?code=a&state=${searchParams.get('state')}`;
  };
  expect((await fetch(wayBack(links.opened[0]))).status).toBe(200);
  expect((await answered)?.parameters).toEqual({ code: 'a' });

  const forgotten = window.browserSignIns.signIn('https://login.example.com/');
  await expect.poll(() => links.opened.length).toBe(2);
  window.disconnect(true);
  await expect(forgotten).rejects.toThrow();
  // Polls because the host gives up the sign-ins only when it notices the closed socket. From then
  // on nothing listens at the return address and `fetch` fails.
  await expect.poll(() => fetch(wayBack(links.opened[1])).catch(() => 'nobody')).toBe('nobody');
});

test('the tray speaks with the window that has the data, which may first ask before the app ends', async () => {
  await using host = await startTestHost();
  const { windows } = host;
  expect([await windows.pressTray(null), await windows.mayQuit()]).toEqual([false, true]);

  const window = await host.openWindow();
  await host.openWindow();
  const place = { x: 1201, y: 14 };
  expect(await windows.pressTray(place)).toBe(true);
  // The window was still starting.
  const pressed = vi.fn();
  window.tray.listen(pressed);
  expect(pressed.mock.calls).toEqual([[place]]);

  const answers = [async () => false, () => never];
  window.tray.answerQuit(() => answers.shift()?.() ?? never);
  expect(await windows.mayQuit()).toBe(false);
  // The user has left it without saving.
  const leaving = windows.mayQuit();
  // An empty list shows that the second question has reached the window, so the connection is cut
  // while it is pending.
  await expect.poll(() => answers.length).toBe(0);
  // The pending call fails with the connection, and the host takes that for a yes.
  window.disconnect(true);
  expect(await leaving).toBe(true);
});
