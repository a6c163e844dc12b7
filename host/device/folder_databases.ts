import { access } from 'node:fs/promises';
import { join } from 'node:path';
import { SqliteDatabases } from '../../device/databases/sqlite_databases.ts';
import { type FileOptions, SqliteFile } from './sqlite_file.ts';
import { removeDatabase } from './sqlite_mending.ts';

/** The databases of one folder on the disk. */
export class FolderDatabases extends SqliteDatabases {
  constructor(
    private readonly folder: string,
    private readonly options: Partial<Pick<FileOptions, 'folder' | 'patience'>> = {},
  ) {
    super();
  }

  protected override openFile(name: string): SqliteFile {
    return new SqliteFile(join(this.folder, name), {
      patience: 10_000,
      ...this.options,
      repaired: repair => this.addRepair(repair),
    });
  }

  protected override removeFile(name: string): Promise<void> {
    return removeDatabase(join(this.folder, name));
  }

  protected override hasFile(name: string): Promise<boolean> {
    return access(join(this.folder, name)).then(
      () => true,
      () => false,
    );
  }
}
