/*
 * Rebuilds a damaged SQLite file in memory. The bytes are opened as one database, and copyReadable
 * carries what it can read into a second, empty one. The result is taken from the target's
 * `bytes`, which stay null until `close` has exported them.
 */
import type { Database, Sqlite3Static } from '@sqlite.org/sqlite-wasm';
import { copyReadable, type RawDatabase } from '../../../device/databases/mending/copy_readable.ts';
import type { DatabasePlan } from '../../../device/databases/mending/database_plan.ts';
import { FileHead } from '../../../device/databases/mending/file_head.ts';
import type { StoredValue } from '../../../device/databases/mending/sqlite_pages.ts';
import { SqlError, type SqlValue } from '../../../src/platform/sqlite.ts';
import { withSqlErrors } from './pool_connection.ts';

interface Mending {
  readonly kept: DatabasePlan | null;
  readonly newest: number;
  readonly needsTables: boolean;
}

interface Mended {
  /** The mended file. Null when it begins anew. */
  readonly bytes: Uint8Array | null;
  readonly savedRows: number;
}

/**
 * Puts all that can still be read of a damaged file into a new one. Fails where not even the tables are known, but
 * needed.
 */
export function mendBytes(
  sqlite: Sqlite3Static,
  damaged: Uint8Array,
  { kept, newest, needsTables }: Mending,
): Mended {
  // A copy, so that nothing done to it here reaches the caller's array.
  const readable = damaged.slice();
  const head = new FileHead(readable);
  if (kept?.layout) head.restore(kept.layout);
  const target = new RawMemory(sqlite);
  // The source copies the bytes as they are now, so the head has to be restored before.
  const source = new RawMemory(sqlite, readable);
  const file = { source, head, kept, newest, readBytes: () => readable };
  const savedRows = copyReadable(file, target, needsTables);
  if (savedRows === null && needsTables) {
    throw new SqlError('damaged', 'The tables of the file cannot be read');
  }
  // With 0 saved rows the target is kept only if its tables are needed; otherwise the file begins
  // anew.
  return { bytes: savedRows || needsTables ? target.bytes : null, savedRows: savedRows ?? 0 };
}

/** A database in memory. */
class RawMemory implements RawDatabase {
  /** What it held when it was closed. */
  bytes: Uint8Array | null = null;
  private readonly database: Database;

  constructor(
    private readonly sqlite: Sqlite3Static,
    content?: Uint8Array,
  ) {
    const { capi, wasm, oo1 } = sqlite;
    this.database = new oo1.DB();
    if (!content?.length || !this.database.pointer) return;
    // Bytes 18 and 19 of the header are the write and read versions: 2 means a write-ahead log, 1
    // a rollback journal. Changing a copy leaves `content` as readBytes hands it out.
    const copy = content.slice();
    // In memory there is no log, and SQLite would look for it.
    copy.fill(1, 18, 20);
    const place = wasm.allocFromTypedArray(copy);
    const { length } = copy;
    // SQLite frees the memory at `place` itself on closing, so nothing here may free it.
    const flags = capi.SQLITE_DESERIALIZE_FREEONCLOSE;
    capi.sqlite3_deserialize(this.database.pointer, 'main', place, length, length, flags);
  }

  *rows(sql: string, values: readonly StoredValue[] = []): Iterable<readonly StoredValue[]> {
    const statement = withSqlErrors(() => this.database.prepare(sql));
    try {
      if (values.length > 0) statement.bind([...values]);
      while (withSqlErrors(() => statement.step())) yield statement.get([]) as SqlValue[];
    } finally {
      statement.finalize();
    }
  }

  run(sql: string, values: readonly StoredValue[] = []): number {
    const before = this.database.changes(true);
    // The generator runs nothing until it is iterated, so this empty loop is what executes the
    // statement.
    for (const _ of this.rows(sql, values));
    return Number(this.database.changes(true)) - Number(before);
  }

  close(): void {
    const { pointer } = this.database;
    if (!pointer) return;
    // The export needs the open database, so it comes before closing.
    this.bytes = this.sqlite.capi.sqlite3_js_db_export(pointer);
    this.database.close();
  }
}
