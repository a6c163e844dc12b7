import { readFileSync, writeFileSync } from 'node:fs';
import { hostname } from 'node:os';
import { join } from 'node:path';
import type { WindowMemory } from '../device/windows/serve_window.ts';
import { decodeJsonObject, type JsonObject } from '../src/base/text/json_object.ts';
import { SqlError, type SqlErrorKind } from '../src/platform/sqlite.ts';
import type { WindowSize } from './browser.ts';
import { privateFile, renamePatientlyNow, saveErrorOf, unfinishedEnding } from './device/disk.ts';
import type { HeldFile } from './device/held_file.ts';
import { readServiceAddress, type ServiceAddress } from './service_address.ts';

interface StartNotes extends Partial<WindowSize> {
  readonly address?: string | null;
  readonly build?: string;
  readonly isDemo?: boolean;
  readonly cookies?: string;
  readonly waitingProcess?: number;
  readonly machine?: string;
  readonly service?: string;
}

/** What a start notes in the data folder: for a second one while it runs, and for the next. */
export class StartRecord implements WindowMemory {
  private readonly path: string;
  private values: JsonObject;
  private problem: SqlErrorKind | null = null;

  /** `lock` stands for the right to write. A start that only looks needs none. */
  constructor(
    dataFolder: string,
    private readonly lock?: HeldFile,
  ) {
    this.path = join(dataFolder, 'host.json');
    this.values = readObject(this.path);
  }

  /** The address of the running app. Null until it can be reached. */
  get address(): string | null {
    return this.text('address');
  }

  /** Which build of the app is running: the folder of its pages. */
  get build(): string | null {
    return this.text('build');
  }

  get windowSize(): WindowSize {
    return { width: this.number('width', 1280), height: this.number('height', 800) };
  }

  get cookies(): string {
    return this.text('cookies') ?? '';
  }

  /** Whether the folder holds examples and nothing of the user's own. */
  get isDemo(): boolean {
    return this.values.isDemo === true;
  }

  /** The service for accounts. Null when the app is alone. */
  get service(): ServiceAddress | null {
    return readServiceAddress(this.text('service') ?? '');
  }

  /** The process that has the folder only to ring, without a window. 0 when there is none on this machine. */
  get waitingProcess(): number {
    return this.text('machine') === hostname() ? this.number('waitingProcess', 0) : 0;
  }

  noteWaiting(isWaiting: boolean): void {
    this.note({ waitingProcess: isWaiting ? process.pid : 0, machine: hostname() });
  }

  rememberSize(width: number, height: number): void {
    this.note({ width, height });
  }

  rememberCookies(cookies: string): void {
    this.note({ cookies });
  }

  findSaveProblem(): SqlErrorKind | null {
    return this.note({});
  }

  /** Notes changes. Gives the reason when they could not be written, which keeps nobody from starting. */
  note(changes: StartNotes): SqlErrorKind | null {
    this.values = { ...this.values, ...changes };
    try {
      this.lock?.check();
      // Half a record would not say any more whose data this is.
      const unfinished = this.path + unfinishedEnding;
      // The address holds the key to the running app.
      writeFileSync(unfinished, JSON.stringify(this.values), { mode: privateFile, flush: true });
      renamePatientlyNow(unfinished, this.path);
      this.problem = null;
    } catch (error) {
      if (!this.problem) console.error('[StartRecord]', String(error));
      const reason = saveErrorOf(error);
      this.problem = reason instanceof SqlError ? reason.kind : 'other';
    }
    return this.problem;
  }

  private number(name: string, otherwise: number): number {
    const value = this.values[name];
    return typeof value === 'number' ? value : otherwise;
  }

  private text(name: string): string | null {
    const value = this.values[name];
    return typeof value === 'string' ? value : null;
  }
}

function readObject(path: string): JsonObject {
  try {
    return decodeJsonObject(readFileSync(path, 'utf8')) ?? {};
  } catch {
    return {};
  }
}
