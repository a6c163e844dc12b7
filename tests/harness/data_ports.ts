/*
 * Registers the same Vitest tests for whatever implementation of the device ports the given
 * function opens, so implementations can be held to one behavior. Each test opens a device of its
 * own and disposes it when it ends. Three of them work on a database file that a shared definition
 * creates, and their expected rows and ids build on the row its upgrade inserts. The others go
 * through files, secrets and preferences, and through HTTP against a local server. Steps within a
 * test depend on those before them.
 */
import { once } from 'node:events';
import { createServer, type ServerResponse } from 'node:http';
import { expect, test } from 'vitest';
import type { Device } from '../../src/platform/device.ts';
import type { SqlRunner } from '../../src/platform/sqlite.ts';

const events = {
  version: 2,
  async upgrade(runner: SqlRunner, from: number) {
    await runner.execute('CREATE TABLE events (id INTEGER PRIMARY KEY, title TEXT UNIQUE, icon BLOB)');
    // The title records the version the upgrade started from: a new file yields 'from 0' as row 1,
    // so later inserts begin at id 2.
    await runner.execute('INSERT INTO events (title) VALUES (?)', [`from ${from}`]);
  },
};

/** Tests what each device has to do, whoever stands behind its ports. */
export function testDataPorts(open: () => Promise<Device & AsyncDisposable>): void {
  test('keep rows, and undo what fails', async () => {
    await using device = await open();
    const { databases } = device;
    // The first statement succeeds and the second fails. The table must vanish with the failed
    // upgrade, or the next opening, which creates `events` again, would fail; the version must
    // stay 0 too, or its row would not say 'from 0'.
    const failing = databases.open('events.db', {
      version: 1,
      async upgrade(runner: SqlRunner) {
        await runner.execute('CREATE TABLE events (id INTEGER)');
        await runner.execute('nonsense');
      },
    });
    await expect(failing).rejects.toMatchObject({ name: 'SqlError', kind: 'other' });

    const database = await databases.open('events.db', events);
    const insert = 'INSERT INTO events (title, icon) VALUES (?, ?)';
    const [meeting, untitled] = await database.batch([
      { sql: insert, values: ['会议\n"a"', new Uint8Array([0, 255, 7])] },
      { sql: insert, values: [null, new Uint8Array()] },
    ]);
    expect(meeting).toEqual({ rows: [], changedRows: 1, newRowId: 2 });
    expect(untitled?.newRowId).toBe(3);

    // The first insert is valid and the second breaks UNIQUE on the title, so the whole batch has
    // to be undone, not just its second half.
    const twice = { sql: insert, values: ['twice', null] };
    await expect(database.batch([twice, twice])).rejects.toMatchObject({
      name: 'SqlError',
      kind: 'constraint',
    });
    // The work's own error has to come out unchanged, and the DELETE has to be undone.
    const abandoned = database.transaction(async runner => {
      await runner.execute('DELETE FROM events');
      throw new RangeError('changed my mind');
    });
    await expect(abandoned).rejects.toThrow(RangeError);
    await database.transaction(async runner => {
      // Counts 3 only if both failures left no trace: a surviving 'twice' would make it 4, a
      // surviving DELETE 0.
      const [row] = await runner.query('SELECT COUNT(*) AS number FROM events');
      await runner.execute('UPDATE events SET title = ? WHERE id = 3', [`one of ${row?.number}`]);
    });

    const rows = await database.query('SELECT * FROM events WHERE id > ? ORDER BY id', [0]);
    expect(
      rows.map(row => ({ ...row, icon: row.icon instanceof Uint8Array ? [...row.icon] : row.icon })),
    ).toEqual([
      { id: 1, title: 'from 0', icon: null },
      { id: 2, title: '会议\n"a"', icon: [0, 255, 7] },
      { id: 3, title: 'one of 3', icon: [] },
    ]);
    await database.close();
    await expect(database.query('SELECT 1')).rejects.toMatchObject({ kind: 'closed' });
    // The file is at version 2 by now, so opening it as version 1 must be refused.
    const older = { ...events, version: 1 };
    await expect(databases.open('events.db', older)).rejects.toMatchObject({ kind: 'newer' });
    await databases.remove('events.db');
    expect(await databases.exists('events.db')).toBe(false);
  });

  test('answer questions that follow the opening of a file at once, after its upgrade', async () => {
    await using device = await open();
    // While this is true, the upgrade throws after its table and row are made. Both waiting calls
    // get that error, and the next call has to try the opening again, from version 0.
    let fails = true;
    const database = device.databases.openWhenUsed('events.db', {
      version: 2,
      async upgrade(runner, from) {
        await events.upgrade(runner, from);
        if (fails) throw new RangeError('no power');
      },
    });
    const ask = () => database.query('SELECT title FROM events ORDER BY id');
    const add = () => database.execute("INSERT INTO events (title) VALUES ('new')");
    const failed = await Promise.allSettled([ask(), add()]);
    expect(failed).toMatchObject([
      { status: 'rejected', reason: { message: 'no power' } },
      { status: 'rejected', reason: { message: 'no power' } },
    ]);

    fails = false;
    // Asked without waiting in between: the first answer must not contain the new row, the last
    // one must.
    const [before, , after] = await Promise.all([ask(), add(), ask()]);
    expect([before, after]).toEqual([[{ title: 'from 0' }], [{ title: 'from 0' }, { title: 'new' }]]);
    await database.close();
    await expect(ask()).rejects.toMatchObject({ kind: 'closed' });
  });

  test('do what is asked of a database in its order, and all of it before they close it', async () => {
    await using device = await open();
    const database = await device.databases.open('events.db', events);
    // Without a WHERE this suits only a table of one row, since titles are unique.
    const rename = (title: string) => ({ sql: 'UPDATE events SET title = ?', values: [title] });
    await Promise.all([
      database.batch([rename('first')]),
      database.transaction(runner => runner.batch([rename('second')])),
      database.batch([rename('third')]),
      database.close(),
    ]);
    // The version is unchanged, so no upgrade runs; 'third' shows that all three writes came
    // before the closing, in order.
    const again = await device.databases.open('events.db', events);
    expect(await again.query('SELECT title FROM events')).toEqual([{ title: 'third' }]);
  });

  test('keep files, secrets and preferences', async () => {
    await using device = await open();
    const { files, secrets, preferences } = device;
    await files.write('support', 'images/a.png', new Uint8Array([1, 2]));
    await files.append('support', 'images/a.png', new Uint8Array([3]));
    // Keeps something in `images` after the other file has moved out, so the folder is still
    // listed.
    await files.write('support', 'images/c.png', new Uint8Array());
    await files.rename('support', 'images/a.png', 'b.png');
    expect([...((await files.read('support', 'b.png')) ?? [])]).toEqual([1, 2, 3]);
    expect(await files.read('support', 'images/a.png')).toBeNull();
    expect(await files.list('support')).toEqual(['b.png', 'images']);
    await expect(files.read('support', '../preferences.json')).rejects.toThrow('The path');

    await secrets.write('password', '密码');
    expect(await secrets.read('password')).toBe('密码');
    await secrets.remove('password');
    expect(await secrets.read('password')).toBeNull();

    await preferences.write({ theme: 'dark', tabs: ['todo', 'note'], old: 1 });
    // A write changes only the keys it names, and null removes one: `theme` and `tabs` stay.
    await preferences.write({ old: null });
    expect(preferences.getString('theme')).toBe('dark');
    expect(preferences.getStrings('tabs')).toEqual(['todo', 'note']);
    expect(preferences.has('old')).toBe(false);
    // A refused write names the key in its error and leaves the old value in place.
    await expect(preferences.write({ theme: Number.NaN })).rejects.toThrow('theme');
    expect(preferences.getString('theme')).toBe('dark');
  });

  test('give an answer piece by piece, and let a request be canceled', async () => {
    await using device = await open();
    const { http } = device;
    // Responses are kept open here, so that the test decides when, and whether, each one ends.
    const answers: ServerResponse[] = [];
    const server = createServer((_, response) => {
      // Browsers give what a server sends only to pages that it names.
      const forPages = { 'Access-Control-Allow-Origin': '*', 'Access-Control-Expose-Headers': '*' };
      answers.push(response.writeHead(201, { ...forPages, 'X-Sort': ['a', 'b'] }));
      response.write('first');
    }).listen(0, '127.0.0.1');
    // Port 0 lets the system choose a free port, which is known only once the server listens.
    await once(server, 'listening');
    const bound = server.address();
    const url = `http://127.0.0.1:${typeof bound === 'object' ? bound?.port : ''}/`;

    const answer = await http.send({ url, method: 'POST', body: new Uint8Array([1]) });
    // Joining accepts a repeated header either as two values or as one already combined.
    expect([answer.status, answer.headers.get('x-sort')?.join(', ')]).toEqual([201, 'a, b']);
    const pieces: string[] = [];
    // An implementation that held the body back until it was complete would hang here, as the end
    // is sent only after the first piece arrives.
    for await (const piece of answer.body) {
      pieces.push(new TextDecoder().decode(piece));
      // The server goes on only when the first piece has been read.
      answers[0]?.end('last');
    }
    expect(pieces).toEqual(['first', 'last']);

    const canceler = new AbortController();
    // Nobody ends this second response, so only the canceling can settle the reading.
    const endless = await http.send({ url, signal: canceler.signal });
    const reading = endless.text();
    canceler.abort();
    await expect(reading).rejects.toMatchObject({ name: 'HttpError', kind: 'canceled' });
    // A signal that was aborted beforehand must reject the request as well.
    const tooLate = http.send({ url, signal: canceler.signal });
    await expect(tooLate).rejects.toMatchObject({ name: 'HttpError', kind: 'canceled' });
    server.close();
    // Closing only stops new connections; those still open are cut here, and the next request
    // finds nobody listening.
    server.closeAllConnections();
    await expect(http.send({ url })).rejects.toMatchObject({ name: 'HttpError', kind: 'unreachable' });
  });
}
