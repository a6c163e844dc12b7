import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { decodeJsonObject, type JsonObject } from '../src/base/text/json_object.ts';
import type { WindowSize } from './browser.ts';

interface StartNotes extends Partial<WindowSize> {
  readonly address?: string | null;
  readonly port?: number;
  readonly isDemo?: boolean;
}

/** What a start notes in the data folder: for a second one while it runs, and for the next. */
export class StartRecord {
  private readonly path: string;
  private values: JsonObject;

  constructor(dataFolder: string) {
    this.path = join(dataFolder, 'host.json');
    this.values = readObject(this.path);
  }

  /** Null until the app can be reached. */
  get address(): string | null {
    const { address } = this.values;
    return typeof address === 'string' ? address : null;
  }

  get port(): number {
    return this.number('port', 0);
  }

  get windowSize(): WindowSize {
    return { width: this.number('width', 1280), height: this.number('height', 800) };
  }

  /** The folder holds examples and nothing of the user's own. */
  get isDemo(): boolean {
    return this.values.isDemo === true;
  }

  note(changes: StartNotes): void {
    this.values = { ...this.values, ...changes };
    try {
      // The address holds the key to the running app.
      writeFileSync(this.path, JSON.stringify(this.values), { mode: 0o600 });
    } catch (error) {
      console.error('[StartRecord]', error);
    }
  }

  private number(name: string, otherwise: number): number {
    const value = this.values[name];
    return typeof value === 'number' ? value : otherwise;
  }
}

function readObject(path: string): JsonObject {
  try {
    return decodeJsonObject(readFileSync(path, 'utf8')) ?? {};
  } catch {
    return {};
  }
}
