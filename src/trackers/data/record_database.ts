import type { Databases } from '../../platform/sqlite.ts';
import { DatedItemDatabase, deletionFrom } from '../../storage/dated_item_database.ts';
import { categoryFromRow } from './category_forms.ts';
import type { RecordCategory } from './record_category.ts';
import { recordFromRow, recordToRow } from './record_forms.ts';
import { recordColumns, recordSchema, writeCategories } from './record_schema.ts';
import type { TrackerRecord } from './tracker_record.ts';

/** What belongs together. */
interface TrackerWrites {
  readonly records: readonly TrackerRecord[];
  readonly removedRecordIds: readonly string[];
  readonly categories: readonly RecordCategory[];
  readonly removedCategoryIds: readonly string[];
}

/** The file records.db: a row for each record, and one for each item. */
export class RecordDatabase extends DatedItemDatabase<TrackerRecord> {
  private lastCategoryId = 0;

  constructor(databases: Databases) {
    super(databases, {
      name: 'records',
      schema: recordSchema(databases),
      columns: recordColumns,
      rowsPerRead: 1000,
      fromRow: recordFromRow,
      toRow: recordToRow,
    });
  }

  /** A row that cannot be read is left out and left in place. */
  async loadCategories(): Promise<readonly RecordCategory[]> {
    const [rows, lastId] = await Promise.all([
      this.query('SELECT * FROM record_categories ORDER BY id'),
      this.lastIdOf('record_categories'),
    ]);
    this.lastCategoryId = Math.max(this.lastCategoryId, lastId);
    return rows.flatMap(row => {
      try {
        return categoryFromRow(row);
      } catch {
        // What the error says may quote the row.
        console.error(`[records.db] item ${row.id} cannot be read`);
        return [];
      }
    });
  }

  newCategoryId(): string {
    this.lastCategoryId++;
    return String(this.lastCategoryId);
  }

  /** All of it or nothing. */
  writeAll({ records, removedRecordIds, categories, removedCategoryIds }: TrackerWrites): Promise<void> {
    return this.write(records, removedRecordIds, [
      deletionFrom('record_categories', removedCategoryIds),
      writeCategories(categories),
    ]);
  }
}
