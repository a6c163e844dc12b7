import { basename } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import {
  type DatabasePlan,
  isPlanDamaged,
  planQuery,
  readPlan,
} from '../../device/databases/mending/database_plan.ts';
import type { SharedFile } from '../../device/databases/shared_file.ts';
import { SerialQueue } from '../../src/base/async/serial_queue.ts';
import { SqlError } from '../../src/platform/sqlite.ts';
import type { FileNeeds } from './held_file.ts';
import { FileConnection } from './sqlite_connection.ts';
import { mendDatabase } from './sqlite_mending.ts';
import { keepPlan, readKeptPlan } from './sqlite_plan.ts';

export interface FileOptions extends FileNeeds {
  /** How long a change waits for another program that has locked the file. */
  readonly patience: number;
}

/** A file on the disk, which other programs may lock, move or damage. */
export class SqliteFile implements SharedFile {
  connection: FileConnection;
  readonly queue = new SerialQueue();
  users = 0;
  private hasTables = false;
  /** The newest version of the schema that the app knows. */
  private newest = 0;
  private kept: DatabasePlan | null = null;

  constructor(
    private readonly path: string,
    private readonly options: FileOptions,
  ) {
    this.connection = new FileConnection(path, options);
  }

  async readVersion(newest: number): Promise<number> {
    this.newest = newest;
    if (this.connection.head.isOfLaterFormat) await this.mend();
    const version = await this.readStoredVersion();
    this.kept = readKeptPlan(this.path);
    if (!this.kept || !isPlanDamaged(this.readPlan(), this.kept, newest)) return version;
    await this.mend();
    return this.readStoredVersion();
  }

  async attempt<T>(call: (connection: FileConnection) => T): Promise<T> {
    const run = () => this.whenFree(() => call(this.connection));
    try {
      return await run();
    } catch (error) {
      if (this.connection.isDamaged && (await this.mend())) return run();
      throw error;
    }
  }

  async whenFree<T>(call: () => T): Promise<T> {
    const end = performance.now() + this.options.patience;
    for (;;) {
      try {
        return call();
      } catch (error) {
        const isBusy = error instanceof SqlError && error.kind === 'busy';
        if (!isBusy || performance.now() > end) throw error;
      }
      await pause(20);
    }
  }

  async keepPlan(): Promise<void> {
    this.hasTables = true;
    this.connection.hasNewTables = false;
    try {
      const plan = this.readPlan();
      // As a rule the plan is kept already, and the first page waits for each file to be opened.
      if (JSON.stringify(plan) === JSON.stringify(this.kept)) return;
      // A file that could not be mended today may be another time.
      if (this.kept && isPlanDamaged(plan, this.kept, this.newest)) return;
      await keepPlan(this.path, plan);
      this.kept = plan;
    } catch (error) {
      console.error('[SqliteFile]', error);
    }
  }

  async mend(): Promise<boolean> {
    this.connection.close();
    try {
      this.options.folder?.check();
      const repair = await mendDatabase(this.path, this.newest, this.hasTables);
      this.connection = new FileConnection(this.path, this.options);
      this.connection.readVersion();
      if (this.hasTables) await this.keepPlan();
      console.error(
        `${repair.name} 已损坏，读出了 ${repair.savedRows} 行，原文件保留为 ${repair.keptAs}。 (It was damaged; ${repair.savedRows} rows could be read, and the file is kept.)`,
      );
      this.options.repaired?.(repair);
      return true;
    } catch (error) {
      console.error(`[SqliteFile] ${basename(this.path)} could not be mended:`, error);
      this.connection = new FileConnection(this.path, this.options);
      return false;
    }
  }

  private readStoredVersion(): Promise<number> {
    const read = () => this.attempt(connection => connection.readVersion());
    return read().catch(error => {
      if (!(error instanceof SqlError) || error.kind !== 'full') throw error;
      // A full disk has no room for the memory that programs share. Alone, SQLite reads without it.
      this.connection.close();
      this.connection = new FileConnection(this.path, { ...this.options, isAlone: true });
      return read();
    });
  }

  private readPlan(): DatabasePlan {
    return readPlan(this.connection.run(planQuery).values[0]?.[0], this.connection.head);
  }
}
