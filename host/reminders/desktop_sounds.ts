import { type ChildProcess, spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { basename, join } from 'node:path';
import { isOnPath } from './desktop_notices.ts';

/**
 * Programs that play a tone. The first reaches both sound servers. The second fails where the newer server runs beside
 * the other, without speakers.
 */
const players = ['paplay', 'pw-play', 'aplay'];
/** How long a continuous reminder sounds when nobody is there. */
const longestRinging = 10 * 60_000;

/** Plays tones while no window does it. */
export class DesktopSounds {
  /** Until when each reminder sounds. One tone is heard for all: many are due at nine, and together they would roar. */
  private readonly ringing = new Map<string, number>();
  private player: ChildProcess | null = null;

  /** The folders hold the app's own tones and those of the user. */
  constructor(
    private readonly folders: readonly string[],
    private readonly isWindowHeard: () => boolean,
  ) {}

  play(id: string, sound: string | null, isContinuous: boolean): void {
    const file = sound === null ? null : this.fileOf(sound);
    if (!file) return;
    this.ringing.set(id, isContinuous ? Date.now() + longestRinging : 0);
    if (!this.player) this.start(file);
  }

  stop(id: string): void {
    this.ringing.delete(id);
    if (this.ringing.size > 0) return;
    this.player?.kill();
    this.player = null;
  }

  private start(file: string, programs = playersFor(file)): void {
    const [[command, ...values] = [], ...others] = programs;
    if (command === undefined) return;
    const player = spawn(command, values, {
      stdio: 'ignore',
      windowsHide: true,
      env: { ...process.env, SOUND_FILE: file },
    });
    this.player = player;
    player.on('error', error => console.error('[DesktopSounds]', error.message));
    player.on('close', code => {
      if (this.player !== player) return;
      this.player = null;
      if (code !== 0) {
        this.start(file, others);
        return;
      }
      for (const [id, until] of this.ringing) if (until <= Date.now()) this.ringing.delete(id);
      // A window that was opened meanwhile rings by itself.
      if (this.ringing.size > 0 && !this.isWindowHeard()) this.start(file, programs);
    });
  }

  private fileOf(sound: string): string | null {
    const name = sound.endsWith('.wav') ? sound : `${sound}.wav`;
    if (basename(name) !== name) return null;
    // A tone of the user's own may be gone.
    const files = [name, 'default.wav'].flatMap(one => this.folders.map(folder => join(folder, one)));
    return files.find(existsSync) ?? null;
  }
}

/** Commands that play the file, to be tried in this order. */
function playersFor(file: string): readonly (readonly string[])[] {
  if (process.platform === 'darwin') return [['afplay', file]];
  if (process.platform === 'win32') {
    const script = '(New-Object Media.SoundPlayer $env:SOUND_FILE).PlaySync()';
    return [['powershell', '-NoProfile', '-NonInteractive', '-Command', script]];
  }
  return players.filter(isOnPath).map(player => [player, file]);
}
