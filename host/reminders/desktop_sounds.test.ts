/*
 * Plays tones through small shell scripts that stand in for the sound players and log their names.
 * The log shows which players were started, in what order and how often.
 */
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { DesktopSounds } from './desktop_sounds.ts';

const onLinux = test.runIf(process.platform === 'linux');

/** A machine with these players, and what they have played. */
async function startDesktop(players: Readonly<Record<string, string>>) {
  const folder = await mkdtemp(join(tmpdir(), 'corvel-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  for (const [name, script] of Object.entries(players)) {
    // The name is logged before the script goes on, so a player that fails or hangs is counted
    // too.
    const program = `#!/bin/sh\necho ${name} >> '${folder}/log'\n${script}\n`;
    await writeFile(join(folder, name), program, { mode: 0o700 });
  }
  await writeFile(join(folder, 'gentle.wav'), '');
  // Nothing else is on the path, so no real player can be found. This is why `sleep` is called by
  // its full path below.
  vi.stubEnv('PATH', folder);
  const played = async () => (await readFile(join(folder, 'log'), 'utf8')).trim().split('\n');
  return { sounds: new DesktopSounds([folder], () => false), played };
}

onLinux('a tone is heard also where one of the players fails', async () => {
  const { sounds, played } = await startDesktop({ paplay: 'exit 1', aplay: '' });
  sounds.play('walk', 'gentle', false);
  await vi.waitFor(async () => expect(await played()).toEqual(['paplay', 'aplay']));
});

onLinux('what is due together sounds as one, until the last is stopped', async () => {
  // `exec` turns the shell into the sleep, so ending the player leaves no child behind.
  const { sounds, played } = await startDesktop({ paplay: 'exec /bin/sleep 60' });
  for (const id of ['walk', 'call', 'lunch']) sounds.play(id, 'gentle', true);
  await vi.waitFor(async () => expect(await played()).toEqual(['paplay']));
  sounds.stop('walk');
  sounds.stop('call');
  // Joins the tone that "lunch" still holds and starts no player.
  sounds.play('tea', 'gentle', false);
  sounds.stop('lunch');
  sounds.stop('tea');
  sounds.play('walk', 'gentle', false);
  // The second entry comes from the last `play`, after every earlier reminder was stopped.
  await vi.waitFor(async () => expect(await played()).toEqual(['paplay', 'paplay']));
  sounds.stop('walk');
});
