/*
 * Runs the whole app inside the test process on temporary data folders, and checks what the user
 * reads, what the folder holds and what connected windows receive. `start` turns command line
 * values into a running app, and `openWindow` connects to its address as a page would. A null
 * address means that another start has the folder and was handed whatever was to be opened. An app
 * that a test does not stop runs until the test ends, so a further start on the same folder meets
 * it.
 */
import { once } from 'node:events';
import { existsSync } from 'node:fs';
import {
  chmod,
  mkdir,
  mkdtemp,
  readdir,
  readFile,
  rm,
  stat,
  symlink,
  truncate,
  writeFile,
} from 'node:fs/promises';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { DatabaseSchema } from '../src/platform/sqlite.ts';
import { type RunningApp, startApp } from './start_app.ts';
import { readStartOptions } from './start_options.ts';
import { openWindow } from './testing/open_window.ts';

/**
 * The callbacks of `onTestFinished` run in reverse order, so an app started later in the test is
 * stopped before its folder is removed.
 */
async function newFolder(): Promise<string> {
  const folder = await mkdtemp(join(tmpdir(), 'corvel-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  return folder;
}

/**
 * The path of this folder is also what `startApp` records as the build. A test that assigns a new
 * one makes the next start look like another version.
 */
let front = '';
beforeEach(async () => {
  front = await newBuild();
});

async function newBuild(): Promise<string> {
  const folder = await newFolder();
  await writeFile(join(folder, 'index.html'), 'the page');
  return folder;
}

/** Starts as the command does. Gives the address if the app runs from here, and what the user reads. */
async function start(
  ...values: string[]
): Promise<{ address: string | null; said: string; stop: RunningApp['stop'] | undefined }> {
  const said: string[] = [];
  const say = (text: string) => said.push(text);
  const app = await startApp(
    readStartOptions(values),
    {
      front,
      sounds: front,
      assistant: join(front, 'assistant.js'),
      trayIcon: join(front, 'icon'),
      start: join(front, 'start.mjs'),
    },
    say,
    () => {},
  );
  // `stop` works without its object, as it reads nothing from `this`. Where a test has stopped the
  // app itself, it is called a second time here.
  if (app) onTestFinished(app.stop);
  return { address: app?.address ?? null, said: said.join('\n'), stop: app?.stop };
}

/** Puts a script in place of the user's browser. The result reads what that was started with. */
async function stubBrowser(): Promise<() => Promise<readonly string[]>> {
  // The script adds one line with its arguments to a log beside it, so the number of lines is the
  // number of browser starts. Before the first start there is no log and reading it fails, which
  // is why the first look is made inside `vi.waitFor`.
  const browser = join(await newFolder(), 'browser');
  await writeFile(browser, '#!/bin/sh\necho "$@" >> "$0.log"\n', { mode: 0o755 });
  vi.stubEnv('CHROMIUM_PATH', browser);
  onTestFinished(() => void vi.unstubAllEnvs());
  return async () => (await readFile(`${browser}.log`, 'utf8')).trim().split('\n');
}

test.runIf(process.platform === 'linux')('without Chromium, the usual browser has the page', async () => {
  const [data, programs] = [await newFolder(), await newFolder()];
  await writeFile(join(programs, 'xdg-open'), '#!/bin/sh\necho "$@" > "$0.log"\n', { mode: 0o755 });
  // The only program on this PATH is the stub of `xdg-open`. It still runs, because its shell is
  // named by a full path and `echo` is built into that shell.
  for (const [name, value] of Object.entries({ CHROMIUM_PATH: '', PATH: programs, HOME: programs })) {
    vi.stubEnv(name, value);
  }
  const { address, said } = await start('--data', data);
  // The shell creates the log before `echo` fills it. An empty or missing log fails here, and
  // `waitFor` tries again.
  const opened = await vi.waitFor(async () => {
    const url = (await readFile(join(programs, 'xdg-open.log'), 'utf8')).trim();
    expect(url).toMatch(/^file:.*html$/);
    return new URL(url);
  }, 30_000);
  expect(await readFile(opened, 'utf8')).toContain(address);
  // The mask keeps the permissions of group and others: 0o600 gives 0, while 0o644 would give
  // 0o044.
  expect((await stat(opened)).mode & 0o077).toBe(0);
  expect(said).not.toContain('没有打开');
});

test('a second start shows the running app, and the key to it stays with this user', async () => {
  const data = await newFolder();
  const openedWindows = await stubBrowser();

  // Settings as a browser keeps them for an earlier address of the app. They are written before
  // the first start, which has to carry them over to the new address.
  const preferences = join(data, 'window', 'Default', 'Preferences');
  await mkdir(dirname(preferences), { recursive: true });
  await writeFile(
    preferences,
    '{"notifications":{"http://a1.calendar.localhost:1,*":{"setting":1}},"zoom":{"a1.calendar.localhost":2}}',
  );

  const { address } = await start('--data', data);
  await vi.waitFor(async () => expect(await openedWindows()).toHaveLength(1), 30_000);
  // The user was quicker than the start that was to ring after the last window.
  expect((await start('--data', data, '--background')).address).toBeNull();
  const second = await start('--data', data);
  expect(second.address).toBeNull();
  expect(second.said).toContain(address);
  // The stub never loads the page, so the running app has no window to show and the second start
  // opens one. The background start before it opened none.
  await vi.waitFor(async () => expect(await openedWindows()).toHaveLength(2), 30_000);
  // An open window of an older version would stay as it is.
  front = await newBuild();
  expect((await start('--data', data)).said).toContain('请先关闭它');

  // The browser knows by the new address what the user had allowed the last one, and how large it was.
  const { origin, hostname } = new URL(address ?? '');
  // Permissions are filed under the origin with its port, the zoom under the host name alone, so
  // both kinds of key have to change.
  const allowed = `${origin},*`;
  expect(JSON.parse(await readFile(preferences, 'utf8'))).toEqual({
    notifications: { [allowed]: { setting: 1 } },
    zoom: { [hostname]: 2 },
  });

  // The start with the other build had nothing to hand over, so it left the number of windows at
  // two.
  expect(await openedWindows()).toHaveLength(2);
  // Other users of a machine can often read the arguments of a process. The browser is therefore
  // given no key there, and the files that hold the address are closed to others.
  expect((await openedWindows()).join()).not.toContain('key=');
  for (const file of ['host.json', 'window/open.html']) {
    expect(await readFile(join(data, file), 'utf8')).toContain(address);
    expect((await stat(join(data, file))).mode & 0o077, file).toBe(0);
  }
});

test('what is opened with a further start goes to the window that works on the data, and to no other', async () => {
  const data = await newFolder();
  const file = join(await newFolder(), 'plan.ics');
  await writeFile(file, 'BEGIN:VCALENDAR');
  const openedWindows = await stubBrowser();
  const [first, second, third] = ['todo', 'note', 'record'].map(name => `cvcal://show/${name}`);
  // This link is received by the app that starts here. The link and the file of the next start
  // reach the same app through `reachApp`.
  const { address } = await start('--data', data, first ?? '');
  await start('--data', data, second ?? '', file);
  await vi.waitFor(async () => expect(await openedWindows()).toHaveLength(2), 30_000);

  const owner = await openWindow(address ?? '');
  const guest = await openWindow(address ?? '');
  // The guest asks first, while everything is still waiting. Its null therefore comes from not
  // working on the data, not from the owner having been quicker.
  expect([await guest.launches.takeLink(), await guest.launches.takeFile()]).toEqual([null, null]);
  // Links come in the order of their arrival, and each is given out once.
  expect([await owner.launches.takeLink(), await owner.launches.takeLink()]).toEqual([first, second]);
  const opened = await owner.launches.takeFile();
  expect([opened?.name, Buffer.from(opened?.bytes ?? []).toString()]).toEqual([
    'plan.ics',
    'BEGIN:VCALENDAR',
  ]);

  // The listener is in place before the third start, or the arrival could pass unnoticed and the
  // wait would never end.
  const arrived = new Promise<void>(resolve => owner.launches.arrivals.listen(resolve));
  await start('--data', data, third ?? '');
  await arrived;
  // The start that goes on ringing has the arguments of the one before.
  await start('--background', '--data', data, first ?? '');
  expect([await owner.launches.takeLink(), await owner.launches.takeLink()]).toEqual([third, null]);
  // The third link went to the window that was already connected, so no browser was started for
  // it.
  expect(await openedWindows()).toHaveLength(2);

  // The window has gone before it showed the file, so the next one gets it.
  expect(await owner.launches.takeFile()).toBeNull();
  // The owner took the file but never settled it, so it is offered again to the window that takes
  // over. Once the guest has settled it, the owner gets null even after taking over again.
  await guest.windows.takeOver();
  expect((await guest.launches.takeFile())?.name).toBe('plan.ics');
  await guest.launches.settleFile();
  await owner.windows.takeOver();
  expect(await owner.launches.takeFile()).toBeNull();

  // This makes the file 2,000,000,000 bytes long without writing them. `readOpened` compares the
  // size with its limit of 50,000,000 and throws before it reads the content or looks for the
  // running app.
  await truncate(file, 2_000_000_000);
  await expect(start('--data', data, file)).rejects.toThrow('50 MB');
  await expect(start('--data', data, 'https://example.com')).rejects.toThrow('scripts/start.mjs');
});

test('a start that meets one which is ending takes its place', async () => {
  const data = await newFolder();
  const first = await start('--no-window', '--data', data);
  // `stop` is called first and still runs when the start finds the folder taken. `claimFolder`
  // pauses 100 ms between its tries, up to 100 of them, until the folder is free.
  const [, second] = await Promise.all([first.stop?.(), start('--no-window', '--data', data)]);
  expect(second.address).not.toBeNull();
});

test('a start takes the place of one that only waits for reminders, which may be of an older version', async () => {
  const data = await newFolder();
  const waiting = await start('--background', '--data', data);
  let isEnding = false;
  vi.spyOn(process, 'kill').mockImplementation(id => {
    expect(id).toBe(process.pid);
    // Both starts may send the signal before the folder is free, but the app is to be stopped
    // once. Nobody waits for that here, just as a signal returns before the process has ended.
    if (!isEnding) void waiting.stop?.();
    isEnding = true;
    return true;
  });
  // Two files of a mail, opened together.
  const links = ['cvcal://show/note', 'cvcal://show/todo'];
  const starts = await Promise.all(links.map(link => start('--no-window', '--data', data, link)));
  // Null addresses drop out, so an empty rest proves that exactly one start took the folder.
  const [address, ...others] = starts.flatMap(one => one.address ?? []);
  expect(others).toEqual([]);
  expect(address).not.toBe(waiting.address);
  const { launches } = await openWindow(address ?? '');
  // Either start may win, so the links can arrive in either order. They are sorted to match the
  // list, which is in alphabetical order.
  expect([await launches.takeLink(), await launches.takeLink()].sort()).toEqual(links);
});

test('a taken port is replaced and a folder that cannot be used is named', async () => {
  // Port 0 lets the system pick a free port, which this server then holds for the whole test.
  const other = createServer().listen(0, '127.0.0.1');
  onTestFinished(() => void other.close());
  await once(other, 'listening');
  const bound = other.address();
  const port = typeof bound === 'object' && bound ? bound.port : 0;
  const { address, said } = await start('--no-window', '--data', await newFolder(), '--port', `${port}`);
  expect(said).toContain(`端口 ${port} 已被占用`);
  expect(said).toContain(address);
  expect(address).not.toContain(`:${port}/`);

  // No folder can be made below a plain file. The system error that follows is turned by
  // `openFolder` into a message with the path.
  const file = join(await newFolder(), 'file');
  await writeFile(file, '');
  await expect(start('--data', join(file, 'data'))).rejects.toThrow(join(file, 'data'));
});

test('examples never join the data of the user', async () => {
  const data = await newFolder();
  // One name that does not begin with `host.` is enough for the folder to count as used.
  await writeFile(join(data, 'events.db'), 'the events of the user');
  await expect(start('--no-window', '--demo', '--data', data)).rejects.toThrow('示例需要一个新的文件夹');

  // The folder of a start that was killed in its first moments.
  const demo = await newFolder();
  for (const name of ['host.lock', 'host.json.unfinished']) await writeFile(join(demo, name), '');
  await (await start('--no-window', '--demo', '--data', demo)).stop?.();
  // By now the folder holds more than notes of the start. It is accepted because its record says
  // that it belongs to the examples.
  expect((await start('--no-window', '--demo', '--data', demo)).address).not.toBeNull();
});

const schema: DatabaseSchema = {
  version: 1,
  upgrade: async runner => {
    await runner.execute('CREATE TABLE notes (text TEXT)');
  },
};

test('what the app keeps is for its owner only, also in a folder that is open to others', async () => {
  const data = await newFolder();
  // `mkdtemp` makes folders for their owner alone, so this one has to be opened to others on
  // purpose, as does the database file below.
  await chmod(data, 0o755);
  await writeFile(join(data, 'notes.db'), '', { mode: 0o644 });
  const { databases, files, preferences } = await openWindow(
    (await start('--no-window', '--data', data)).address ?? '',
  );
  await databases.open('notes.db', schema);
  await preferences.write({ theme: 'dark' });
  await files.write('support', 'a/b', new Uint8Array([1]));
  await files.append('support', 'c', new Uint8Array([1]));
  const names = await readdir(data, { recursive: true });
  // Without this check the loop below would also pass for an empty list. The `-wal` file matters
  // because SQLite puts new rows there first.
  expect(names).toEqual(
    expect.arrayContaining(['notes.db', 'notes.db-wal', 'preferences.json', 'host.json']),
  );
  for (const name of names) expect((await stat(join(data, name))).mode & 0o077, name).toBe(0);
});

test.each(['host.lock', 'notes.db', ''])(
  'confirms nothing once "%s" is gone from the data folder',
  async name => {
    const log = vi.spyOn(console, 'error').mockImplementation(() => {});
    const data = join(await newFolder(), 'data');
    const { address } = await start('--no-window', '--data', data);
    const { databases, preferences } = await openWindow(address ?? '');
    const notes = await databases.open('notes.db', schema);
    await notes.execute("INSERT INTO notes VALUES ('kept')");

    await rm(join(data, name), { recursive: true });
    const insert = "INSERT INTO notes VALUES ('lost')";
    // On Unix an open file goes on taking writes after its removal. SQLite alone would report
    // success, and the row would be gone with the last handle.
    await expect(notes.execute(insert)).rejects.toMatchObject({ kind: 'missing' });
    await expect(notes.transaction(runner => runner.execute(insert))).rejects.toMatchObject({
      kind: 'missing',
    });
    expect(log.mock.calls.join()).toContain('已被移走或替换');
    // With just the database gone, the app still holds the folder. The steps below are for an app
    // that has lost it to the next start.
    if (name === 'notes.db') return;
    await expect(preferences.write({ theme: 'dark' })).rejects.toMatchObject({ kind: 'missing' });
    // The next start has the folder to itself.
    const next = await openWindow((await start('--no-window', '--data', data)).address ?? '');
    await next.preferences.write({ theme: 'light' });
    // The folder has a lock again, but it belongs to the next app. The old one must still refuse,
    // or it would overwrite the newer theme.
    await expect(preferences.write({ theme: 'dark' })).rejects.toMatchObject({ kind: 'missing' });
    expect(await readFile(join(data, 'preferences.json'), 'utf8')).toContain('light');
  },
);

test.runIf(existsSync('/dev/full'))('opens on a full disk, and says that nothing can be saved', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const data = await newFolder();
  await writeFile(join(data, 'preferences.json'), '{"theme": "dark"}');
  for (const name of ['host.json', 'preferences.json']) {
    // Every write to `/dev/full` fails with ENOSPC. A file is replaced by way of its `.unfinished`
    // neighbour, so these links make saving fail while the old content can still be read.
    await symlink('/dev/full', join(data, `${name}.unfinished`));
  }
  const { address, said } = await start('--no-window', '--data', data);
  expect(said).toContain('磁盘已满');
  const { saveProblem, preferences } = await openWindow(address ?? '');
  expect([saveProblem, preferences.getString('theme')]).toEqual(['full', 'dark']);
  await expect(preferences.write({ theme: 'light' })).rejects.toMatchObject({ kind: 'full' });
});

test('the folder keeps the address of its service, and another one only when no account is left behind', async () => {
  const data = await newFolder();
  const addressAfter = async (...values: string[]) => {
    const { address, stop } = await start('--no-window', '--data', data, ...values);
    const { servers, preferences } = await openWindow(address ?? '');
    return { service: servers.service, preferences, stop: async () => stop?.() };
  };
  const [first, second] = ['http://127.0.0.1:8470', 'https://calendar.example/cloud'];
  // The rows build on each other, as all use one folder. The window hears the address without its
  // final slash and without the fingerprint of 64 hex digits. The last row names no service and
  // gets the one recorded before it.
  for (const [values, service] of [
    [[], undefined],
    [['--service', `${second}/#${'ab'.repeat(32)}`], second],
    [['--service', `${first}/`], first],
    [[], first],
  ] as const) {
    const app = await addressAfter(...values);
    expect(app.service).toBe(service);
    // The null after the first row counts as no account, so the service can still change in the
    // third row. The value after the last row stands for an account and blocks the change below.
    if (values.length === 0) await app.preferences.write({ auth_user_info: service ? '{}' : null });
    await app.stop();
  }
  // The refused start gives the folder back before it throws, so the next one can take it. That
  // one names the service already recorded, which is allowed with an account.
  await expect(start('--no-window', '--data', data, '--service', second)).rejects.toThrow('Sign out');
  const app = await addressAfter('--service', first);
  expect(app.service).toBe(first);
  const again = await start('--no-window', '--data', data, '--service', second);
  expect(again.said).toContain('Close it first');

  // In turn: plain HTTP to a host that is not this machine, no scheme, a fingerprint of 2 digits
  // instead of 64, and a user name in the address.
  for (const service of [
    'http://calendar.example',
    'calendar.example',
    `${second}#ab`,
    'https://a:b@c.example',
  ]) {
    expect(() => readStartOptions(['--service', service]), service).toThrow('--service URL');
  }
});
