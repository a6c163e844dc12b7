import { type ChildProcess, spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { basename, join } from 'node:path';
import { isOnPath } from './desktop_notices.ts';

/** The first reaches both sound servers. The second fails where the newer one runs beside the other, without speakers. */
const players = ['paplay', 'pw-play', 'aplay'];
/** So long a continuous reminder sounds when nobody is there. */
const longestRinging = 10 * 60_000;

/** Plays tones while no window is there to do it. */
export class DesktopSounds {
  private readonly playing = new Map<string, ChildProcess>();

  /** The folders hold the app's own tones and those of the user. */
  constructor(
    private readonly folders: readonly string[],
    private readonly hasWindow: () => boolean,
  ) {}

  play(id: string, sound: string | null, isContinuous: boolean): void {
    this.stop(id);
    const file = sound === null ? null : this.fileOf(sound);
    if (file) this.start(id, file, isContinuous ? Date.now() + longestRinging : 0);
  }

  stop(id: string): void {
    const child = this.playing.get(id);
    this.playing.delete(id);
    child?.kill();
  }

  private start(id: string, file: string, until: number, programs = playersFor(file)): void {
    const [[command, ...values] = [], ...others] = programs;
    if (command === undefined) return;
    const child = spawn(command, values, { stdio: 'ignore', env: { ...process.env, SOUND_FILE: file } });
    this.playing.set(id, child);
    child.on('error', error => console.error('[DesktopSounds]', error.message));
    child.on('close', code => {
      if (this.playing.get(id) !== child) return;
      this.playing.delete(id);
      if (code !== 0) this.start(id, file, until, others);
      // A window that was opened meanwhile rings by itself.
      else if (Date.now() < until && !this.hasWindow()) this.start(id, file, until, programs);
    });
  }

  private fileOf(sound: string): string | null {
    const name = sound.endsWith('.wav') ? sound : `${sound}.wav`;
    if (basename(name) !== name) return null;
    return this.folders.map(folder => join(folder, name)).find(existsSync) ?? null;
  }
}

/** Each with its values, to be tried in this order. */
function playersFor(file: string): readonly (readonly string[])[] {
  if (process.platform === 'darwin') return [['afplay', file]];
  if (process.platform === 'win32') {
    const script = '(New-Object Media.SoundPlayer $env:SOUND_FILE).PlaySync()';
    return [['powershell', '-NoProfile', '-NonInteractive', '-Command', script]];
  }
  return players.filter(isOnPath).map(player => [player, file]);
}
