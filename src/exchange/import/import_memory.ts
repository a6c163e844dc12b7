import { ServiceKey } from '../../app_state/services.ts';
import { runWithReopen } from '../../platform/run_with_reopen.ts';
import type { Database, Databases } from '../../platform/sqlite.ts';
import { fileSchema } from '../../storage/table_schema.ts';
import type { FileNote } from './file_note.ts';

export interface ImportedEvent {
  readonly categoryId: string;
  /** The name by which a later file tells the same event. */
  readonly name: string;
  /** Null: as if it had never been imported. */
  readonly note: FileNote | null;
}

const schema = fileSchema({
  version: 1,
  tables: {
    imported_events: {
      columns: {
        categoryId: 'TEXT NOT NULL',
        name: 'TEXT NOT NULL',
        content: 'TEXT NOT NULL',
        changedAt: 'INTEGER NOT NULL',
      },
      primaryKey: 'categoryId, name',
    },
  },
});

/** What files have brought so far. By that, a later one neither brings back what was deleted here nor undoes what was changed. */
export class ImportMemory {
  /** The notes by name, then by calendar. */
  private readonly notes = new Map<string, Map<string, FileNote>>();
  private readonly database: Database;

  constructor(databases: Databases) {
    this.database = databases.openWhenUsed('imports.db', schema);
  }

  /** Reads the notes. Where that fails, a file is read as if it was the first one. */
  async load(): Promise<void> {
    try {
      const rows = await runWithReopen(() => this.database.query('SELECT * FROM imported_events'));
      for (const { categoryId, name, content, changedAt } of rows) {
        const note = { content: String(content), changedAt: Number(changedAt) };
        this.keep({ categoryId: String(categoryId), name: String(name), note });
      }
    } catch (error) {
      console.error('[ImportMemory]', error);
    }
  }

  find(categoryId: string, name: string): FileNote | undefined {
    return this.notes.get(name)?.get(categoryId);
  }

  /** The calendars that have taken in events of these names, the one with most of them first. */
  calendarsOf(names: readonly string[]): readonly string[] {
    const counts = new Map<string, number>();
    for (const name of names) {
      for (const id of this.notes.get(name)?.keys() ?? []) counts.set(id, (counts.get(id) ?? 0) + 1);
    }
    return [...counts].sort(([, a], [, b]) => b - a).map(([id]) => id);
  }

  /** Notes these events. Gives what was known of them before. */
  async note(events: readonly ImportedEvent[]): Promise<readonly ImportedEvent[]> {
    const before = events.map(({ categoryId, name }) => ({
      categoryId,
      name,
      note: this.find(categoryId, name) ?? null,
    }));
    for (const event of events) this.keep(event);
    const statements = events.map(({ categoryId, name, note }) =>
      note === null
        ? { sql: 'DELETE FROM imported_events WHERE categoryId = ? AND name = ?', values: [categoryId, name] }
        : {
            sql: 'REPLACE INTO imported_events VALUES (?, ?, ?, ?)',
            values: [categoryId, name, note.content, note.changedAt],
          },
    );
    // A failure is no matter for the user: the events themselves are stored by now.
    await runWithReopen(() => this.database.batch(statements)).catch(error =>
      console.error('[ImportMemory]', error),
    );
    return before;
  }

  /**
   * All notes as a text for `takeIn`. The account leaves, and the next one here may open the same files. Null when
   * there is nothing.
   */
  async rest(): Promise<string | null> {
    await this.load();
    const events = [...this.notes].flatMap(([name, notes]) =>
      [...notes].map(([categoryId, note]) => ({ categoryId, name, note })),
    );
    return events.length > 0 ? JSON.stringify(events) : null;
  }

  async takeIn(resting: string): Promise<void> {
    await this.note(JSON.parse(resting));
  }

  async forgetAll(): Promise<void> {
    this.notes.clear();
    await runWithReopen(() => this.database.execute('DELETE FROM imported_events'));
  }

  private keep({ categoryId, name, note }: ImportedEvent): void {
    const known = this.notes.get(name) ?? new Map<string, FileNote>();
    if (note === null) known.delete(categoryId);
    else known.set(categoryId, note);
    this.notes.set(name, known);
  }
}

export const importMemoryKey = new ServiceKey<ImportMemory>('importMemory');
