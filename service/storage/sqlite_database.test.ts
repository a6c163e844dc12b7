import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { sentForm, TestService } from '../../tests/servers/test_service.ts';

test('of a deleted account nothing is left in the file', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'service-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  const database = join(folder, 'service.db');
  const email = 'anna@example.com';
  const isInFile = async () => {
    await service.restart();
    return (await readFile(database)).includes(email);
  };

  await using service = await TestService.start({ database });
  const token = await service.signUp(email, 'secret');
  expect(await isInFile()).toBe(true);
  expect(await service.ask('POST /user/delete', { password: sentForm('secret') }, token)).toMatchObject({
    errcode: 0,
  });
  expect(await isInFile()).toBe(false);
});
