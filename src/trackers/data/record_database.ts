/*
 * Keeps tracker records and their items in one database and writes both together. Records are
 * loaded and written by the base class, while items have a row reader here that goes by name. Load
 * the items before asking for a new item id, because loading raises the counter that new ids come
 * from.
 */
import type { Databases, Statement } from '../../platform/sqlite.ts';
import { DatedItemDatabase, deletionFrom, lastIdOf } from '../../storage/dated_item_database.ts';
import { RowReader } from '../../storage/row_reader.ts';
import { UntoldDeletions } from '../../storage/untold_deletions.ts';
import { categoryFromRow, categoryToRow } from './category_forms.ts';
import type { RecordCategory } from './record_category.ts';
import { recordFromRow, recordToRow } from './record_forms.ts';
import { recordColumns, recordSchema, writeCategories } from './record_schema.ts';
import type { TrackerRecord } from './tracker_record.ts';

/** Items and records that are written together. */
interface TrackerWrites {
  readonly records: readonly TrackerRecord[];
  readonly removedRecordIds: readonly string[];
  readonly categories: readonly RecordCategory[];
  readonly removedCategoryIds: readonly string[];
}

/** The file records.db: a row for each record, and one for each item. */
export class RecordDatabase extends DatedItemDatabase<TrackerRecord> {
  override readonly untold = new UntoldDeletions(this.database, {
    record: { toRow: recordToRow, fromRow: recordFromRow },
    recordCategory: { toRow: categoryToRow, fromRow: categoryFromRow },
  });
  private readonly categories: RowReader<RecordCategory>;
  /**
   * Highest item id found in the table or handed out so far.
   */
  private lastCategoryId = 0;

  constructor(databases: Databases) {
    super(databases, {
      kind: 'record',
      name: 'records',
      schema: recordSchema(databases),
      columns: recordColumns,
      rowsPerRead: 1000,
      fromRow: recordFromRow,
      toRow: recordToRow,
    });
    this.categories = new RowReader(databases, {
      name: 'record_categories',
      place: 'record_categories',
      key: 'name',
      fromRow: categoryFromRow,
    });
  }

  async loadCategories(): Promise<readonly RecordCategory[]> {
    const [categories, lastId] = await Promise.all([
      this.categories.load(this.database),
      lastIdOf(this.database, 'record_categories'),
    ]);
    // The counter never goes back: if 9 was handed out while the table still ends at 7, it stays
    // 9.
    this.lastCategoryId = Math.max(this.lastCategoryId, lastId);
    return categories;
  }

  /** Names of items that cannot be read, except those that surely had no lock. */
  get lostLocks(): readonly string[] {
    // A lock flag that is missing, null or not a plain number counts as locked; just a stored 0
    // rules the lock out.
    return this.categories.unreadRows.filter(row => row.is_lock !== 0).map(({ name }) => String(name));
  }

  /**
   * Counts up before it answers, so after a last id of 7 it gives "8". The id is taken even if the
   * item is never written.
   */
  newCategoryId(): string {
    this.lastCategoryId++;
    return String(this.lastCategoryId);
  }

  /** Writes and removes all of this and runs the statements, or does nothing. */
  writeAll(
    { records, removedRecordIds, categories, removedCategoryIds }: TrackerWrites,
    statements: readonly Statement[],
  ): Promise<void> {
    // Removals go by id and stand ahead of the item writes.
    return this.write(records, removedRecordIds, [
      ...statements,
      deletionFrom('record_categories', removedCategoryIds),
      ...this.categories.roomFor(categories.map(({ name }) => name)),
      writeCategories(categories),
    ]);
  }
}
