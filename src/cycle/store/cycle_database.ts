import { isJsonObject } from '../../base/text/json_object.ts';
import { decodeText } from '../../base/text/stored_values.ts';
import { runWithReopen } from '../../platform/run_with_reopen.ts';
import type { Database, Databases, SqlRow } from '../../platform/sqlite.ts';
import { RowReader } from '../../storage/row_reader.ts';
import { fileSchema } from '../../storage/table_schema.ts';
import { CycleReminderState } from '../rules/cycle_reminder_state.ts';
import { CycleEntityRow } from './cycle_entity_row.ts';

const fileName = 'cycle.db';
/** Whose records they are, until there are accounts. */
const account = 'guest';

const schema = fileSchema({
  version: 2,
  tables: {
    cycle_entities: {
      columns: {
        account: 'TEXT NOT NULL',
        entity_key: 'TEXT NOT NULL',
        payload: 'TEXT NOT NULL',
        remote_id: 'INTEGER NOT NULL DEFAULT 0',
        dirty: 'INTEGER NOT NULL DEFAULT 1',
        deleted: 'INTEGER NOT NULL DEFAULT 0',
        revision: 'INTEGER NOT NULL DEFAULT 0',
      },
      primaryKey: 'account, entity_key',
    },
    cycle_options: { columns: { account: 'TEXT PRIMARY KEY', payload: 'TEXT NOT NULL' } },
  },
});

/** The file cycle.db: a row for each record of an account, and one for what it has set on this device. */
export class CycleDatabase {
  private readonly database: Database;
  private readonly entities: RowReader<CycleEntityRow>;
  private readonly options: RowReader<CycleReminderState>;

  constructor(databases: Databases) {
    this.database = databases.openWhenUsed(fileName, schema);
    this.entities = new RowReader(databases, {
      name: 'cycle_entities',
      place: 'personal_records',
      key: 'entity_key',
      fromRow: CycleEntityRow.fromRow,
    });
    this.options = new RowReader(databases, {
      name: 'cycle_options',
      place: 'personal_options',
      key: 'account',
      fromRow: readOptions,
    });
  }

  readEntities(): Promise<readonly CycleEntityRow[]> {
    return this.entities.load(this.database, `WHERE account = '${account}' ORDER BY rowid`);
  }

  async readOptions(): Promise<CycleReminderState> {
    const [state] = await this.options.load(this.database, `WHERE account = '${account}'`);
    return state ?? new CycleReminderState();
  }

  /** All of it or nothing. */
  async write(rows: readonly CycleEntityRow[], state: CycleReminderState): Promise<void> {
    const writes = rows.map(entity => {
      const row = { account, ...entity.toRow() };
      const places = Object.keys(row).map(() => '?');
      return {
        sql: `REPLACE INTO cycle_entities (${Object.keys(row)}) VALUES (${places})`,
        values: Object.values(row),
      };
    });
    const options = {
      sql: 'REPLACE INTO cycle_options (account, payload) VALUES (?, ?)',
      values: [account, JSON.stringify(state.toJson())],
    };
    await runWithReopen(() =>
      this.database.batch([
        ...this.entities.roomFor(rows.map(({ entityKey }) => entityKey)),
        ...this.options.roomFor([account]),
        ...writes,
        options,
      ]),
    );
  }
}

function readOptions({ payload }: SqlRow): CycleReminderState {
  const json = decodeText(payload);
  if (!isJsonObject(json)) throw new TypeError('An object was expected');
  return CycleReminderState.fromJson(json);
}
