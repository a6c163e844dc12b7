import type { SharedFile } from '../../../device/databases/shared_file.ts';
import { SqliteDatabases } from '../../../device/databases/sqlite_databases.ts';
import type { OpfsPool } from './opfs_pool.ts';
import { type FileNotes, noteKeyOf, PoolFile, type WithFiles } from './pool_file.ts';

export class PoolDatabases extends SqliteDatabases {
  constructor(
    private readonly pool: OpfsPool,
    private readonly withFiles: WithFiles,
    private readonly notes: FileNotes,
  ) {
    super();
  }

  /** Closes all files for a while. Those who use them notice nothing: each opens again with the next call. */
  closeForNow(): void {
    for (const { connection } of this.files.values()) connection.close();
  }

  protected override openFile(name: string): SharedFile {
    const { pool, withFiles, notes } = this;
    return new PoolFile(name, { pool, withFiles, notes, repaired: repair => this.addRepair(repair) });
  }

  protected override removeFile(name: string): Promise<void> {
    return this.withFiles(async () => {
      this.pool.remove(name);
      // Without its plan, a new file of this name does not pass for one that has lost its tables.
      await this.notes.write('notes', { [noteKeyOf(name)]: undefined });
    });
  }

  protected override hasFile(name: string): Promise<boolean> {
    return this.withFiles(() => this.pool.has(name));
  }
}
