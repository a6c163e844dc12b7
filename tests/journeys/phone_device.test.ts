import { describe, expect, onTestFinished, test } from 'vitest';
import type { DatabaseSchema } from '../../src/platform/sqlite.ts';
import { testDataPorts } from '../harness/data_ports.ts';
import { openPhoneDevice, openPhoneTab } from '../harness/phone_device.ts';
import { startPhoneServer } from '../servers/phone_server.ts';

describe('the data ports of a phone', () => testDataPorts(openPhoneDevice));

const schema: DatabaseSchema = {
  version: 1,
  upgrade: async runner => {
    await runner.execute('CREATE TABLE notes (text TEXT)');
  },
};

const insert = 'INSERT INTO notes VALUES (?)';

test('where there is no room left, nothing is stored by half, and all can be read', async () => {
  using server = await startPhoneServer();
  const { page, databases } = await openPhoneTab(server.address);
  onTestFinished(() => page.close());
  const notes = await databases.open('notes.db', schema);
  await notes.execute(insert, ['there']);
  const storage = await page.context().newCDPSession(page);
  await storage.send('Storage.overrideQuotaForOrigin', { origin: server.address, quotaSize: 1 });
  const long = { sql: insert, values: ['x'.repeat(20_000)] };
  await expect(notes.batch([long, long])).rejects.toMatchObject({ kind: 'full' });
  expect(await notes.query('SELECT text FROM notes')).toEqual([{ text: 'there' }]);
  await storage.send('Storage.overrideQuotaForOrigin', { origin: server.address });
  await notes.batch([long, long]);
});

test('one tab at a time works on the data, and a hidden one stands in nobody’s way, even frozen', async () => {
  using server = await startPhoneServer();
  const openTab = async () => {
    const tab = await openPhoneTab(server.address);
    onTestFinished(() => tab.page.close());
    return { ...tab, notes: tab.databases.openWhenUsed('notes.db', schema) };
  };
  const first = await openTab();
  first.windows.beforeHandOver(async () => {
    await first.notes.execute(insert, ['last words']);
  });
  const second = await openTab();
  expect([first.windows.role, second.windows.role]).toEqual(['owner', 'guest']);
  await expect(second.notes.query('SELECT text FROM notes')).rejects.toMatchObject({ kind: 'closed' });
  await second.windows.takeOver();
  expect(await second.notes.query('SELECT text FROM notes')).toEqual([{ text: 'last words' }]);
  await expect.poll(() => first.windows.role).toBe('guest');

  // It writes, gives the files back by itself, and is frozen.
  await second.look(false);
  await second.notes.execute(insert, ['from behind']);
  await second.page.waitForTimeout(200);
  const frozen = await second.page.context().newCDPSession(second.page);
  await frozen.send('Page.setWebLifecycleState', { state: 'frozen' });
  const third = await openTab();
  expect(third.windows.role).toBe('owner');
  await third.notes.execute(insert, ['from the third']);

  // What it knows is out of date, so it begins anew when it is seen again, and changes nothing before.
  await third.look(false);
  await frozen.send('Page.setWebLifecycleState', { state: 'active' });
  await second.look(true);
  await expect.poll(() => second.windows.role).toBe('guest');
  await expect(second.notes.execute(insert, ['too late'])).rejects.toMatchObject({ kind: 'closed' });
  expect(await third.notes.query('SELECT text FROM notes')).toHaveLength(3);
});
