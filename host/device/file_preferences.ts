import { writeFile } from 'node:fs/promises';
import { SerialQueue } from '../../src/base/async/serial_queue.ts';
import type { PreferenceChanges, Preferences, PreferenceValue } from '../../src/platform/preferences.ts';
import { errorCode, readFileIfAny, replaceFile } from './disk.ts';

type Entries = ReadonlyMap<string, PreferenceValue>;

/** Preferences in one JSON file with an entry a line, so that damage to one line leaves the others readable. */
export class FilePreferences implements Preferences {
  private entries: Entries = new Map();
  private damaged: Uint8Array | null = null;
  private readonly writes = new SerialQueue();

  private constructor(private readonly path: string) {}

  static async open(path: string): Promise<FilePreferences> {
    const preferences = new FilePreferences(path);
    await preferences.load();
    return preferences;
  }

  has(key: string): boolean {
    return this.entries.has(key);
  }

  getBool(key: string): boolean | null {
    const value = this.entries.get(key);
    return typeof value === 'boolean' ? value : null;
  }

  getNumber(key: string): number | null {
    const value = this.entries.get(key);
    return typeof value === 'number' ? value : null;
  }

  getString(key: string): string | null {
    const value = this.entries.get(key);
    return typeof value === 'string' ? value : null;
  }

  getStrings(key: string): readonly string[] | null {
    const value = this.entries.get(key);
    return typeof value === 'object' ? value : null;
  }

  write(changes: PreferenceChanges): Promise<void> {
    const wanted = Object.entries(structuredClone(changes));
    return this.writes.run(async () => {
      const next = new Map(this.entries);
      for (const [key, value] of wanted) {
        if (value === null) next.delete(key);
        else if (isPreferenceValue(value)) next.set(key, value);
        else throw new TypeError(`The preference ${key} has a value that cannot be stored`);
      }
      await this.store(next);
    });
  }

  private async load(): Promise<void> {
    const content = await readFileIfAny(this.path);
    if (content === null) return;
    const { entries, isWhole } = readEntries(new TextDecoder().decode(content));
    this.entries = entries;
    if (isWhole) return;
    console.error(`[FilePreferences] damaged file, ${entries.size} entries could be read`);
    this.damaged = content;
    await this.store(entries).catch(error => console.error('[FilePreferences]', error));
  }

  private async store(entries: Entries): Promise<void> {
    if (this.damaged) await this.setAside(this.damaged);
    const lines = [...entries].map(([key, value]) => `${JSON.stringify(key)}: ${JSON.stringify(value)}`);
    await replaceFile(this.path, `{\n${lines.join(',\n')}\n}\n`);
    this.entries = entries;
  }

  /** Keeps the damaged content: somebody may still get out of it what was not readable here. */
  private async setAside(content: Uint8Array): Promise<void> {
    for (let number = 1; this.damaged; number++) {
      try {
        await writeFile(`${this.path}.damaged-${number}`, content, { flag: 'wx', flush: true });
        this.damaged = null;
      } catch (error) {
        if (errorCode(error) !== 'EEXIST') throw error;
      }
    }
  }
}

export function isPreferenceValue(value: unknown): value is PreferenceValue {
  if (Array.isArray(value)) return value.every(entry => typeof entry === 'string');
  return typeof value === 'boolean' || typeof value === 'string' || Number.isFinite(value);
}

function readEntries(text: string): { entries: Entries; isWhole: boolean } {
  const whole = parseObject(text);
  const found =
    whole ?? text.split('\n').flatMap(line => parseObject(`{${line.replace(/,\s*$/, '')}}`) ?? []);
  const entries = new Map<string, PreferenceValue>();
  for (const [key, value] of found) if (isPreferenceValue(value)) entries.set(key, value);
  return { entries, isWhole: whole !== null && entries.size === whole.length };
}

function parseObject(text: string): [string, unknown][] | null {
  try {
    const parsed: unknown = JSON.parse(text);
    return typeof parsed === 'object' && parsed !== null && !Array.isArray(parsed)
      ? Object.entries(parsed)
      : null;
  } catch {
    return null;
  }
}
