/*
 * Runs the operator's commands against real services and databases in temporary folders. The tests
 * follow data from sign-up and push through backup and restore into a second service, which must
 * answer as the first did. Others cover the way back after a restore, the number of daily copies
 * that stay, and files that must be refused. Services are bound to blocks with `await using`,
 * because a restore into a SQLite file needs the service there to have stopped.
 */
import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { onEachDatabase } from '../../tests/servers/each_database.ts';
import { TestService } from '../../tests/servers/test_service.ts';
import { isPostgres } from '../storage/database.ts';
import { SqliteDatabase } from '../storage/sqlite_database.ts';
import { codes } from '../sync/kinds.ts';
import { runCommand } from './commands.ts';

const [anna, ben] = ['anna@example.com', 'ben@example.com'];
/**
 * 200,000 characters of three bytes each in UTF-8, with 11 bytes of JSON around them: 600,011
 * bytes. So 30 notes show as 18.0 MB and two as 1.2 MB.
 */
const data = JSON.stringify({ text: '牛奶'.repeat(100_000) });

async function makeFolder() {
  const folder = await mkdtemp(join(tmpdir(), 'operator-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  // Bare names such as `copy.db` are resolved against INIT_CWD, and so land in the temporary
  // folder. Gives the printed lines.
  const run = async (env: NodeJS.ProcessEnv, ...words: string[]) => {
    const lines: string[] = [];
    await runCommand(words, { ...env, INIT_CWD: folder }, line => lines.push(line));
    return lines;
  };
  return { folder, run };
}

onEachDatabase(makeDatabase => {
  test('a copy is made while the service runs, and put back on any database', async () => {
    const { folder, run } = await makeFolder();
    const [home, elsewhere] = [join(folder, 'home'), join(folder, 'elsewhere')];
    const place = await makeDatabase();
    // Undefined for SQLite, where the service and the commands both use `service.db` in the data
    // folder.
    const server = isPostgres(place) ? place : undefined;
    const env = { DATA_FOLDER: home, DATABASE_URL: server };
    const database = server ?? join(home, 'service.db');
    await using service = await TestService.start({ database, dataFolder: home });
    const [token, other] = [await service.signUp(anna, 'secret'), await service.signUp(ben, 'secret')];
    const push = (by: string, client_id: string) => {
      const item = { id: 0, client_id, is_delete: 0, data };
      return service.ask(`POST /sync/push?data_type=${codes.note}&last_server_time=0`, { data: [item] }, by);
    };
    // More than the 20 rows that are copied at once, so copying must go on after the key of the
    // last row it read.
    for (let index = 0; index < 30; index++) await push(token, `${index}`);
    await writeFile(join(home, 'config.json'), '{"ad_list":[]}');
    // The other user writes during the backup. Whether those notes get into the copy is left open,
    // so only the first user's notes are compared after the restore.
    await Promise.all([run(env, 'backup', 'copy.db'), push(other, 'x'), push(other, 'y')]);
    await expect(run(env, 'backup', 'copy.db')).rejects.toThrow('is there already');
    expect(await run(env, 'accounts')).toEqual([
      expect.stringMatching(/18\.0 MB .* 1 {2}anna@example.com$/),
      expect.stringMatching(/1\.2 MB .* 1 {2}ben@example.com$/),
    ]);
    // Spelled with capitals on purpose: the command lower-cases an email before it looks for it.
    // The service still runs and must notice the deletion.
    await run(env, 'delete', 'Anna@Example.com');
    expect(await service.ask('GET /user/info', {}, token)).toMatchObject({ errcode: -11 });

    // Undefined restores into a SQLite file. With a server, a second round fills a fresh database
    // there, so a copy also moves from one kind to the other.
    for (const target of [undefined, ...(server ? [await makeDatabase()] : [])]) {
      const there = { DATA_FOLDER: elsewhere, DATABASE_URL: target };
      await run(there, 'restore', 'copy.db');
      const restoredFrom = target ?? join(elsewhere, 'service.db');
      await using restored = await TestService.start({ database: restoredFrom, dataFolder: elsewhere });
      // The token comes from the first service. It works here because the sessions came along in
      // the copy, which was made before the account was deleted.
      const pulled = await restored.ask('GET /sync/batch_pull', { note_last_server_time: 0 }, token);
      expect((pulled.note_list as { data: string }[]).map(note => note.data)).toEqual(Array(30).fill(data));
      expect(await restored.ask('GET /app/config')).toMatchObject({ ad_list: [] });
      const demoTokens = [home, elsewhere].map(name => readFile(join(name, 'demo_token'), 'utf8'));
      expect(new Set(await Promise.all(demoTokens)).size).toBe(1);
      // The restored service still runs on this data. A server refuses because it has users by
      // now.
      await expect(run(there, 'restore', 'copy.db')).rejects.toThrow(/is using this|not empty/);
    }
  });
});

test('what a backup takes the place of can be put back, too', async () => {
  const { folder, run } = await makeFolder();
  const env = { DATA_FOLDER: folder };
  const options = { database: join(folder, 'service.db'), dataFolder: folder };
  // Starts a service just for the question. It has stopped again by the time the result is there,
  // so a restore may follow.
  const areThere = async () => {
    await using service = await TestService.start(options);
    const checks = [anna, ben].map(email => service.ask('GET /user/check/email', { email }));
    return (await Promise.all(checks)).map(({ errcode }) => errcode === -8);
  };
  // The block ends the service before the restore. The backup falls between the two sign-ups, so
  // it knows only the first user.
  {
    await using service = await TestService.start(options);
    await service.signUp(anna, 'secret');
    await run(env, 'backup', 'copy.db');
    await service.signUp(ben, 'secret');
  }
  await run(env, 'restore', 'copy.db');
  expect(await areThere()).toEqual([true, false]);
  const [replaced = ''] = (await readdir(folder)).filter(name => name.startsWith('replaced-'));
  // What was set aside is a plain service database and not a backup file, and `restore` must take
  // that as well.
  await run(env, 'restore', join(replaced, 'service.db'));
  expect(await areThere()).toEqual([true, true]);
});

test('of the copies that are made each night, those of seven days stay', async () => {
  const { folder, run } = await makeFolder();
  await using _ = await TestService.start({ database: join(folder, 'service.db'), dataFolder: folder });
  const backups = join(folder, 'backups');
  await mkdir(backups);
  const days = [1, 2, 3, 4, 5, 6, 7, 8].map(day => `2026-01-0${day}`);
  // Two copies share the last day, and both must stay, since days are counted and not files.
  // `own.db` has no date in its name, so cleaning up must pass it by.
  for (const name of [...days, '2026-01-08T1200', 'own']) await writeFile(join(backups, `${name}.db`), '');
  await run({ DATA_FOLDER: folder }, 'backup');
  const today = expect.stringMatching(/^20\d\d-\d\d-\d\dT\d{6}\.db$/);
  // Today and the six latest earlier days make seven: the 3rd to the 8th stay, the 1st and 2nd go.
  const kept = [...days.slice(2), '2026-01-08T1200'].map(name => `${name}.db`);
  expect((await readdir(backups)).sort()).toEqual([...kept, today, 'own.db']);
});

test('what cannot be put back leaves nothing behind, and says why', async () => {
  const { folder, run } = await makeFolder();
  const [home, elsewhere] = [join(folder, 'home'), join(folder, 'elsewhere')];
  {
    await using service = await TestService.start({ database: join(home, 'service.db'), dataFolder: home });
    const token = await service.signUp(anna, 'secret');
    const item = { id: 0, client_id: '1', is_delete: 0, data };
    await service.ask(`POST /sync/push?data_type=${codes.note}&last_server_time=0`, { data: [item] }, token);
  }
  await run({ DATA_FOLDER: home }, 'backup', 'copy.db');
  const copy = await readFile(join(folder, 'copy.db'));
  // Must be written before the next use of `copy`: `subarray` shares its memory, and `fill` below
  // changes that in place.
  await writeFile(join(folder, 'cut.db'), copy.subarray(0, copy.length / 2));
  await writeFile(join(folder, 'text.db'), 'milk');
  // The first half stays intact, so the file still begins like a database and the damage shows
  // only on reading further.
  await writeFile(join(folder, 'damaged.db'), copy.fill('x', copy.length / 2, copy.length - 10_000));
  await run({ DATA_FOLDER: home }, 'backup', 'later.db');
  const later = new SqliteDatabase(join(folder, 'later.db'));
  await later.run('ALTER TABLE users ADD COLUMN later TEXT');
  await later.close();
  // `damaged.db`, `cut.db` and `text.db` all meet the same message, which holds both phrases.
  // `home` is a folder and not a file, so it counts as nothing.
  for (const [name, reason] of [
    ['damaged.db', 'damaged'],
    ['cut.db', 'cut off'],
    ['text.db', 'cut off'],
    ['home', 'there is nothing'],
    ['later.db', 'later version'],
  ] as const) {
    await expect(run({ DATA_FOLDER: elsewhere }, 'restore', name)).rejects.toThrow(reason);
  }
  // All the attempts shared this folder, so one unfinished file left by any of them would show
  // here. Lock files may stay.
  expect((await readdir(elsewhere)).filter(name => !name.endsWith('.lock'))).toEqual([]);
});
