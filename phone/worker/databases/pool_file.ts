import {
  type DatabasePlan,
  isPlanDamaged,
  planQuery,
  readPlan,
} from '../../../device/databases/mending/database_plan.ts';
import { FileHead } from '../../../device/databases/mending/file_head.ts';
import type { SharedFile } from '../../../device/databases/shared_file.ts';
import { SerialQueue } from '../../../src/base/async/serial_queue.ts';
import { type DatabaseRepair, SqlError } from '../../../src/platform/sqlite.ts';
import type { BrowserStore } from '../browser_store.ts';
import { mendBytes } from './mend_bytes.ts';
import type { OpfsPool } from './opfs_pool.ts';
import { PoolConnection } from './pool_connection.ts';

/** Runs work while this tab has the files, which it may have to open first. */
export type WithFiles = <T>(work: () => T | Promise<T>) => Promise<T>;

/** What is kept elsewhere for files that are damaged. */
export type FileNotes = Pick<BrowserStore, 'read' | 'write'>;

/** What is noted of a file, all in one place, so that a start reads it at once. */
interface FileNote {
  readonly plan: DatabasePlan | null;
  /** The whole damaged file, until the mended one is complete. */
  readonly damaged: Uint8Array | null;
}

/** The place of a database among the notes. */
export function noteKeyOf(name: string): string {
  return `database/${name}`;
}

interface PoolFileNeeds {
  readonly pool: OpfsPool;
  readonly withFiles: WithFiles;
  readonly notes: FileNotes;
  repaired(repair: DatabaseRepair): void;
}

/** A file in the storage of the browser, which looks after the disk. No other program reaches it. */
export class PoolFile implements SharedFile {
  users = 0;
  readonly connection: PoolConnection;
  private readonly jobs = new SerialQueue();
  readonly queue = {
    run: <T>(job: () => T | Promise<T>) => this.jobs.run(() => this.needs.withFiles(job)),
  };
  private hasTables = false;
  /** The newest version of the schema that the app knows. */
  private newest = 0;
  private noted: FileNote = { plan: null, damaged: null };

  constructor(
    private readonly name: string,
    private readonly needs: PoolFileNeeds,
  ) {
    this.connection = new PoolConnection(needs.pool, name);
  }

  async readVersion(newest: number): Promise<number> {
    const { name } = this;
    const { pool, notes } = this.needs;
    this.newest = newest;
    const [noted] = await Promise.all([notes.read('notes', noteKeyOf(name)), pool.makeRoomFor(name)]);
    if (noted) this.noted = noted as FileNote;
    const read = () => this.attempt(file => Number(file.run('PRAGMA user_version').values[0]?.[0]));
    const version = await read();
    const { plan } = this.noted;
    if (!plan || !isPlanDamaged(this.readPlan(plan), plan, newest)) return version;
    await this.mend();
    return read();
  }

  async attempt<T>(call: (connection: PoolConnection) => T): Promise<T> {
    if (this.noted.damaged && !(await this.mend())) {
      // What lies there now is half of the file. A change of it would be lost with the next try.
      throw new SqlError('damaged', `${this.name} is yet to be mended`);
    }
    try {
      return call(this.connection);
    } catch (error) {
      if (this.connection.isDamaged && (await this.mend())) return call(this.connection);
      throw error;
    }
  }

  async whenFree<T>(call: () => T): Promise<T> {
    return call();
  }

  async keepPlan(): Promise<void> {
    this.hasTables = true;
    this.connection.hasNewTables = false;
    try {
      const { plan } = this.noted;
      const now = plan && this.readPlan(plan);
      if (now && JSON.stringify(now) === JSON.stringify(plan)) return;
      // A file that could not be mended today may be another time.
      if (now && isPlanDamaged(now, plan, this.newest)) return;
      await this.note({ plan: this.readPlan(new FileHead(this.needs.pool.read(this.name))) });
    } catch (error) {
      console.error('[PoolFile]', error);
    }
  }

  /**
   * Mends the file. Its damaged bytes lie elsewhere until the mended ones are whole, so that each start could go on,
   * and stay among the app's files.
   */
  async mend(): Promise<boolean> {
    const { pool, repaired } = this.needs;
    this.connection.close();
    this.connection.isDamaged = false;
    try {
      const kept = this.noted.plan;
      const damaged = this.noted.damaged ?? pool.read(this.name);
      const { newest, hasTables: needsTables } = this;
      const mended = mendBytes(pool.library, damaged, { kept, newest, needsTables });
      await this.note({ damaged });
      if (mended.bytes) await pool.write(this.name, mended.bytes);
      else pool.remove(this.name);
      const keptAs = await this.keepDamaged(damaged);
      // What begins anew lacks the tables for a moment, which is no damage.
      await this.note({ plan: mended.bytes && kept, damaged: null });
      repaired({ name: this.name, savedRows: mended.savedRows, keptAs });
      return true;
    } catch (error) {
      console.error(`[PoolFile] ${this.name} could not be mended:`, error);
      return false;
    }
  }

  /** Keeps damaged bytes among the app's files, and gives their name. */
  private async keepDamaged(bytes: Uint8Array): Promise<string> {
    const { notes } = this.needs;
    for (let number = 1; ; number++) {
      const name = `${this.name}.damaged-${number}`;
      if (await notes.read('files', `support/${name}`)) continue;
      await notes.write('files', { [`support/${name}`]: bytes });
      return name;
    }
  }

  private async note(changes: Partial<FileNote>): Promise<void> {
    const noted = { ...this.noted, ...changes };
    await this.needs.notes.write('notes', { [noteKeyOf(this.name)]: noted });
    this.noted = noted;
  }

  /** The plan as it is now. */
  private readPlan({ layout = '' }: { readonly layout?: string }): DatabasePlan {
    return readPlan(this.connection.run(planQuery).values[0]?.[0], { layout });
  }
}
