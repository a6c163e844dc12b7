/*
 * Puts a shell script in the place of `notify-send` and follows two notices through it, one that
 * nobody presses and one that is pressed. The script logs its arguments, so the test also sees
 * that a refused call is repeated with plainer values.
 */
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { DesktopNotices } from './desktop_notices.ts';

test.runIf(process.platform === 'linux')(
  'only a press answers a notice: one that went by itself may not have been seen',
  async () => {
    const folder = await mkdtemp(join(tmpdir(), 'corvel-'));
    onTestFinished(() => rm(folder, { recursive: true }));
    const log = join(folder, 'log');
    // An older version of the program, which refuses actions.
    const program = `#!/bin/sh
echo "$*" >> '${log}'
case "$*" in *--action*) exit 1;; *call*) echo default;; esac
`;
    await writeFile(join(folder, 'notify-send'), program, { mode: 0o700 });
    // The folder comes first, so the script is found before a real program of that name.
    vi.stubEnv('PATH', `${folder}${delimiter}${process.env.PATH}`);
    vi.stubEnv('DISPLAY', ':0');

    const told: string[] = [];
    const notices = new DesktopNotices();
    const show = (title: string) => {
      const answer = (name: string) => () => void told.push(`${title} ${name}`);
      const answers = {
        stop: answer('stop'),
        snooze: answer('snooze'),
        open: answer('open'),
      };
      // A longer text than a program takes.
      const body = `\0${'议程'.repeat(100_000)}`;
      const reminder = { id: title, time: 0, reading: null, title, body, payload: '', isContinuous: false };
      notices.show(reminder, answers);
    };
    show('walk');
    // Two lines for one notice: the call with actions fails, and the one without them succeeds but
    // prints nothing.
    await vi.waitFor(async () => expect((await readFile(log, 'utf8')).match(/walk/g)).toHaveLength(2));
    show('call');
    await vi.waitFor(() => expect(told).toContain('call open'));
    // "walk" ended without a word, so none of its answers was called.
    expect(told).toEqual(['call open']);
  },
);
