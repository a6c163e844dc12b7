/*
 * Runs a whole service on a temporary file and searches the raw bytes of that file for an email
 * and a note's text, before and after the account is deleted.
 */
import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { sentForm, TestService } from '../../tests/servers/test_service.ts';
import { codes } from '../sync/kinds.ts';

test('of a deleted account nothing is left in the file, which gets smaller', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'service-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  const database = join(folder, 'service.db');
  const email = 'anna@example.com';
  const read = async () => {
    // In WAL mode the latest changes may still be in a file beside this one, until SQLite closes
    // its last connection. `service` is declared further down, so `read` can be called only after
    // that.
    await service.restart();
    const content = await readFile(database);
    return {
      isThere: [email, '牛奶'].map(text => content.includes(text)),
      isLarge: content.length > 5_000_000,
    };
  };

  await using service = await TestService.start({ database });
  const token = await service.signUp(email, 'secret');
  // Each repeat is 6 bytes in UTF-8, so the text takes 6,000,000, more than the limit in
  // `isLarge`.
  const data = JSON.stringify({ text: '牛奶'.repeat(1_000_000) });
  const push = `POST /sync/push?data_type=${codes.note}&last_server_time=0`;
  await service.ask(push, { data: [{ id: 0, client_id: '1', is_delete: 0, data }] }, token);
  expect(await read()).toEqual({ isThere: [true, true], isLarge: true });
  expect(await service.ask('POST /user/delete', { password: sentForm('secret') }, token)).toMatchObject({
    errcode: 0,
  });
  // The data go little by little, also over a new start.
  await expect.poll(read).toEqual({ isThere: [false, false], isLarge: false });
});
