import { isUtf8 } from 'node:buffer';
import { basename } from 'node:path';
import { SerialQueue } from '../../src/base/async/serial_queue.ts';
import { ChangeNotifier } from '../../src/base/change/change_notifier.ts';
import {
  isPreferenceValue,
  LoadedPreferences,
  type PreferenceEntries,
} from '../../src/platform/loaded_preferences.ts';
import type { PreferenceChanges, PreferenceValue } from '../../src/platform/preferences.ts';
import { keepDamaged, readFileIfAny, replaceFile } from './disk.ts';
import type { FileNeeds } from './held_file.ts';

/** Preferences in one JSON file with an entry a line, so that damage to one line leaves the others readable. */
export class FilePreferences extends LoadedPreferences {
  readonly changes = new ChangeNotifier();
  private isDamaged = false;
  private readonly writes = new SerialQueue();

  private constructor(
    private readonly path: string,
    private readonly needs: FileNeeds,
  ) {
    super();
  }

  static async open(path: string, needs: FileNeeds = {}): Promise<FilePreferences> {
    const preferences = new FilePreferences(path, needs);
    await preferences.load();
    return preferences;
  }

  write(changes: PreferenceChanges): Promise<void> {
    const wanted = structuredClone(this.keepingUnread(changes));
    return this.writes.run(() => this.store(this.entriesWith(wanted)));
  }

  finishWrites(): Promise<void> {
    return this.writes.run(() => {});
  }

  private async load(): Promise<void> {
    const content = await readFileIfAny(this.path);
    if (content === null) return;
    const { entries, isWhole } = readEntries(new TextDecoder().decode(content));
    this.entries = entries;
    if (isWhole && isUtf8(content)) return;
    const name = basename(this.path);
    console.error(
      `${name} 已损坏，能读出的 ${entries.size} 项照常使用。 (${name} is damaged; ${entries.size} entries could be read.)`,
    );
    this.isDamaged = true;
    await this.store(entries).catch(error => console.error('[FilePreferences]', error));
  }

  private async store(entries: PreferenceEntries): Promise<void> {
    if (this.isDamaged) {
      const keptAs = basename(await keepDamaged(this.path));
      this.isDamaged = false;
      this.needs.repaired?.({ name: basename(this.path), savedRows: this.entries.size, keptAs });
    }
    const lines = [...entries].map(([key, value]) => `${JSON.stringify(key)}: ${JSON.stringify(value)}`);
    this.needs.folder?.check();
    await replaceFile(this.path, `{\n${lines.join(',\n')}\n}\n`);
    this.needs.folder?.check();
    this.entries = entries;
    this.changes.notify();
  }
}

function readEntries(text: string): { entries: PreferenceEntries; isWhole: boolean } {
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
