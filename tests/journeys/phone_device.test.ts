/*
 * Checks how the app keeps its data in the browser of a phone. A shared set of tests runs on the
 * phone's data ports first. Then one test takes away the room, damages a file and clears a store
 * beneath open tabs, and another passes the data from tab to tab and watches who is `owner` and
 * who is `guest`. Both use the `notes` table from `schema`. Their steps build on each other, as
 * rows written early are counted at the end.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { describe, expect, onTestFinished, test } from 'vitest';
import type { DatabaseSchema } from '../../src/platform/sqlite.ts';
import { testDataPorts } from '../harness/data_ports.ts';
import { Phone } from '../harness/phone.ts';
import { openPhoneDevice, openPhoneTab, type PhoneTab, phoneTabOn } from '../harness/phone_device.ts';
import { startPhoneServer } from '../servers/phone_server.ts';

describe('the data ports of a phone', () => testDataPorts(openPhoneDevice));

const schema: DatabaseSchema = {
  version: 1,
  upgrade: async runner => {
    await runner.execute('CREATE TABLE notes (text TEXT)');
  },
};

const insert = 'INSERT INTO notes VALUES (?)';

test('a full storage, a damaged file and a lost connection keep nobody from the rest, also after a start', async () => {
  using server = await startPhoneServer();
  const { page, databases, look } = await openPhoneTab(server.address);
  onTestFinished(() => page.close());
  const storage = await page.context().newCDPSession(page);
  // With a number the origin gets just that many bytes. Without one `quotaSize` is left out, which
  // ends the override and gives the usual room back.
  const leave = (room?: number) =>
    storage.send('Storage.overrideQuotaForOrigin', {
      origin: server.address,
      ...(room !== undefined && { quotaSize: room }),
    });
  const notes = await databases.open('notes.db', schema);
  await databases.open('events.db', schema);
  // This row is written while there is room. It shows later that a failed batch and a new start
  // leave older data alone.
  await notes.execute(insert, ['there']);
  await leave(1);
  const long = { sql: insert, values: ['x'.repeat(20_000)] };
  // The two long rows make the file grow, which one byte of quota forbids. The query after it
  // finds neither of them, so a batch is kept as a whole or not at all.
  await expect(notes.batch([long, long])).rejects.toMatchObject({ kind: 'full' });
  expect(await notes.query('SELECT text FROM notes')).toEqual([{ text: 'there' }]);

  // The room comes back before the damage is done, because `createWritable` works on a copy of the
  // file and needs room for it.
  await leave();
  await look(false);
  // The file can be damaged as soon as the tab has given it back.
  await expect.poll(() => page.evaluate(damageFile, '/events.db')).toBe(true);
  await leave(1);
  const next = await openPhoneTab(server.address);
  onTestFinished(() => next.page.close());
  const again = await next.databases.open('notes.db', schema);
  expect(await again.query('SELECT text FROM notes')).toEqual([{ text: 'there' }]);
  // The second try must end like the first one: a failed opening may not leave anything behind
  // that changes the answer. Meanwhile `notes.db` stays usable.
  for (let tries = 0; tries < 2; tries++) {
    await expect(next.databases.open('events.db', schema)).rejects.toMatchObject({ kind: 'full' });
  }
  await leave();
  // The same batch that was refused for want of room goes through now, on a connection that was
  // opened while the storage was full.
  await again.batch([long, long]);
  // There is room to mend the file now.
  await next.databases.open('events.db', schema);
  await expect.poll(() => next.databases.repairs.value).toMatchObject([{ name: 'events.db' }]);

  // An iPhone does this while the app is in the background.
  await storage.send('Storage.clearDataForOrigin', { origin: server.address, storageTypes: 'indexeddb' });
  // The first writes after the loss may fail. `String` makes text of the error, so the poll goes
  // on until a write is stored without a reload.
  const write = () => next.preferences.write({ answer: 42 });
  await expect.poll(() => write().then(() => 'stored', String)).toBe('stored');
});

test('one tab at a time works on the data, and a hidden one stands in nobody’s way, even frozen', async () => {
  using server = await startPhoneServer();
  const folder = await mkdtemp(join(tmpdir(), 'phone-'));
  const phone = await Phone.start({ address: server.address, folder, cutOff: () => () => {} });
  onTestFinished(async () => {
    await phone.end();
    await rm(folder, { recursive: true, maxRetries: 20 });
  });
  // Opening a page puts the one before it into the background. When `beside` is given, it is told
  // that it is looked at and must hold its lock again before the new tab starts, so the new one
  // meets a living owner.
  const openTab = async (beside?: PhoneTab) => {
    const page = await phone.open('/blank');
    if (beside) {
      await expect.poll(() => beside.page.evaluate(() => document.hidden)).toBe(true);
      await beside.look(true);
      const locks = () => beside.page.evaluate(() => navigator.locks.query());
      await expect.poll(async () => (await locks()).held).toHaveLength(1);
    }
    const tab = await phoneTabOn(page);
    // `openWhenUsed` puts off the opening until the first statement. A guest can thus have `notes`
    // from the start and is refused only when it asks for something.
    return { ...tab, notes: tab.databases.openWhenUsed('notes.db', schema) };
  };
  const first = await openTab();
  // This write happens during the handover. The second tab finds 'last words' only if the first
  // one finishes before it lets go of the files.
  first.windows.beforeHandOver(async () => {
    await first.notes.execute(insert, ['last words']);
  });
  await first.preferences.write({ motto: 'here' });
  const second = await openTab(first);
  expect([first.windows.role, second.windows.role]).toEqual(['owner', 'guest']);
  expect(second.preferences.getString('motto')).toBe('here');
  // The second tab read the motto when it started, so its copy is old now. After the takeover it
  // has to notice that the entry is gone.
  await first.preferences.write({ motto: null });
  await expect(second.notes.query('SELECT text FROM notes')).rejects.toMatchObject({ kind: 'closed' });
  await second.windows.takeOver();
  expect(await second.notes.query('SELECT text FROM notes')).toEqual([{ text: 'last words' }]);
  await expect.poll(() => second.preferences.has('motto')).toBe(false);
  await expect.poll(() => first.windows.role).toBe('guest');

  // The second tab writes, gives the files back by itself, and is frozen.
  await phone.showHomeScreen();
  await second.notes.execute(insert, ['from behind']);
  await phone.freeze();
  // No `beside` is given here: the second tab is frozen and could not answer. The third must
  // become owner without its help.
  const third = await openTab();
  expect(third.windows.role).toBe('owner');
  await third.notes.execute(insert, ['from the third']);

  // What the second tab knows is out of date, so it begins anew when it is seen again, and changes nothing before.
  await phone.show(second.page);
  await expect.poll(() => second.windows.role).toBe('guest');
  await expect(second.notes.execute(insert, ['too late'])).rejects.toMatchObject({ kind: 'closed' });
  // The three rows are 'last words', 'from behind' and 'from the third'. 'too late' was refused.
  expect(await third.notes.query('SELECT text FROM notes')).toHaveLength(3);
});

/** Damages a database. Runs in the page. False while a tab has the file open. */
async function damageFile(name: string): Promise<boolean> {
  const databases = await (await navigator.storage.getDirectory()).getDirectoryHandle('.databases');
  for await (const file of (await databases.getDirectoryHandle('.opaque')).values()) {
    if (!(file instanceof FileSystemFileHandle)) continue;
    const content = await file.getFile();
    // The file names do not tell which database is inside, but each file begins with the
    // database's path. The zero byte marks its end, so `/events.db` does not match a file of
    // `/events.db-journal`.
    if (!(await content.slice(0, 100).text()).startsWith(`${name}\0`)) continue;
    try {
      const changes = await file.createWritable({ keepExistingData: true });
      // After the name comes the first page.
      await changes.write({ type: 'write', position: 4096, data: 'x'.repeat(4096) });
      // Changes go to a copy until `close` puts it in place of the file.
      await changes.close();
      return true;
    } catch {
      return false;
    }
  }
  return false;
}
