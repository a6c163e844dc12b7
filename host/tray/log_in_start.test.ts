/*
 * Checks the entries that start the app at log-in on Linux, Mac and Windows. `entryOn` takes the
 * system as an argument, so each form can be made on another one, with temporary folders in place
 * of the user's own. The tests read the written entry back or run what it starts, because only
 * that shows whether the escaping holds.
 */
import { execFileSync } from 'node:child_process';
import { mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { parseDocument } from 'htmlparser2';
import { expect, onTestFinished, test, vi } from 'vitest';
import { isOnPath } from '../reminders/desktop_notices.ts';
import { entryOn, LogInStart } from './log_in_start.ts';

async function newFolder(): Promise<string> {
  const folder = await mkdtemp(join(tmpdir(), 'corvel-'));
  // Registered right after the folder is made, so it is removed when the test fails too.
  onTestFinished(() => rm(folder, { recursive: true }));
  return folder;
}

/**
 * Holds what the formats treat specially: quotes, backslashes, `$`, backticks and `%` in a desktop
 * entry, `&` and `<` in XML. The `\\n` is a backslash and an n, which must not turn into a line
 * break.
 */
const awkward = `我的 "data" & <more> $HOME \`date\` 100%f \\n 'x'`;

const hasGio = isOnPath('gio');
if (!hasGio) console.warn('Left out: gio, which starts programs as a desktop does, is not installed');

test.skipIf(!hasGio)('a desktop starts the app with its folder, whatever that is called', async () => {
  const home = await newFolder();
  vi.stubEnv('XDG_CONFIG_HOME', '');
  const script = join(home, 'start.mjs');
  // `process.argv[1]` is the script's own path, so the note lands beside it; the arguments begin
  // at index 2.
  const note = "fs.writeFileSync(process.argv[1] + '.started', JSON.stringify(process.argv.slice(2)))";
  await writeFile(script, `import fs from 'node:fs';\n${note}`);
  const start = new LogInStart(awkward, script, entryOn('linux', 'calendar', { home }));
  await start.switch(true);
  execFileSync('gio', ['launch', join(home, '.config/autostart/calendar.desktop')]);
  // The app runs as a process of its own. A note that is missing or half written makes the read or
  // the parsing fail, and `waitFor` tries again.
  const started = await vi.waitFor(() => readFile(`${script}.started`, 'utf8').then(JSON.parse), 30_000);
  expect(started).toEqual(['--background', '--data', awkward]);
});

test('the entry follows the app to another place, and the user may end it in the settings of the system', async () => {
  const home = await newFolder();
  vi.stubEnv('XDG_CONFIG_HOME', join(home, 'settings'));
  // A new object each time, like a new start of the app: only the file carries anything over.
  const startIn = (folder: string) =>
    new LogInStart('data', `${folder}/start.mjs`, entryOn('linux', 'x', { home }));
  expect(await startIn('old').look()).toBe(false);
  await startIn('old').switch(true);
  // `look` also rewrites the entry here, since the stored command does not contain the new path.
  expect(await startIn('new').look()).toBe(true);
  const path = join(home, 'settings/autostart/x.desktop');
  const entry = await readFile(path, 'utf8');
  expect(entry).toContain('"new/start.mjs"');

  // The entry ends with a line break, so the addition becomes a line of its own, as the pattern in
  // `look` requires. Switching on again writes the whole file anew and so drops it.
  await writeFile(path, `${entry}Hidden=true\n`);
  expect(await startIn('newest').look()).toBe(false);
  await startIn('newest').switch(true);
  expect(await startIn('newest').look()).toBe(true);
  await startIn('newest').switch(false);
  // Removing the entry leaves its folder, so the listing is empty rather than an error.
  expect(await readdir(join(home, 'settings/autostart'))).toEqual([]);
});

test('on a Mac each value stands as it is', async () => {
  const home = await newFolder();
  await new LogInStart(awkward, 'start.mjs', entryOn('darwin', 'calendar', { home })).switch(true);
  const file = await readFile(join(home, 'Library/LaunchAgents/calendar.plist'), 'utf8');
  // Parsed nodes point to their parents and siblings; without leaving those out, the cycles would
  // make `stringify` throw.
  const texts = JSON.stringify(parseDocument(file, { xmlMode: true }), (key, value) =>
    ['parent', 'prev', 'next'].includes(key) ? undefined : value,
  );
  // The quotes that `stringify` adds belong to the search, so the whole text has to match and not
  // just a part.
  expect(texts).toContain(JSON.stringify(awkward));
});

test('Windows gets a command that is short enough, however long the paths are', async () => {
  const [dataFolder, programs] = [await newFolder(), await newFolder()];
  const start = join(programs, 'start.mjs');
  await writeFile(
    start,
    "import fs from 'node:fs';\nfs.writeFileSync('started', process.argv.slice(2).join());\n",
  );
  const entry = entryOn('win32', 'calendar', { dataFolder });
  const commandOf = (...values: string[]) => entry.commandOf([process.execPath, start, ...values]);
  expect(commandOf('--background')).toContain('"--background"');

  // With 250 characters in one argument the direct command passes the limit of 260. `commandOf`
  // then moves the arguments into a script in the data folder and names only that script.
  const command = commandOf('--data', 'x'.repeat(250));
  expect(command.length).toBeLessThan(260);
  // There is no registry here.
  await entry.write(command).catch(() => {});
  // `write` stores this script before it calls PowerShell, so it exists even if that call failed.
  const [, script = ''] = /"([^"]+mjs)"$/.exec(command) ?? [];
  // The started program writes to a relative path, so the working folder decides where its note
  // lands.
  execFileSync(process.execPath, [script], { cwd: programs });
  expect(await readFile(join(programs, 'started'), 'utf8')).toBe(`--data,${'x'.repeat(250)}`);
});
