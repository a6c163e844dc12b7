import { isJsonObject } from '../../base/text/json_object.ts';
import { decodeText } from '../../base/text/stored_values.ts';
import { runWithReopen } from '../../platform/run_with_reopen.ts';
import type { Database, Databases, SqlRow, Statement } from '../../platform/sqlite.ts';
import { RowReader } from '../../storage/row_reader.ts';
import { fileSchema } from '../../storage/table_schema.ts';
import { CycleReminderState } from '../rules/cycle_reminder_state.ts';
import { CycleEntityRow } from './cycle_entity_row.ts';

const fileName = 'cycle.db';
/** The account that has the records while nobody is signed in. */
export const guestAccount = 'guest';

const schema = fileSchema({
  version: 3,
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
        previous: 'TEXT',
      },
      primaryKey: 'account, entity_key',
    },
    cycle_options: { columns: { account: 'TEXT PRIMARY KEY', payload: 'TEXT NOT NULL' } },
  },
});

const ofAccount = 'WHERE account = ?';
const inOrder = `${ofAccount} ORDER BY rowid`;

/** The file cycle.db: a row for each record of an account, and one for what it has set on this device. */
export class CycleDatabase {
  private readonly database: Database;
  private readonly entities: RowReader<CycleEntityRow>;
  private readonly guests: RowReader<CycleEntityRow>;
  private readonly options: RowReader<CycleReminderState>;

  constructor(databases: Databases) {
    this.database = databases.openWhenUsed(fileName, schema);
    const table = {
      name: 'cycle_entities',
      place: 'personal_records',
      key: 'entity_key',
      fromRow: CycleEntityRow.fromRow,
    };
    this.entities = new RowReader(databases, table);
    this.guests = new RowReader(databases, table);
    this.options = new RowReader(databases, {
      name: 'cycle_options',
      place: 'personal_options',
      key: 'account',
      fromRow: readOptions,
    });
  }

  readEntities(account: string): Promise<readonly CycleEntityRow[]> {
    return this.entities.load(this.database, inOrder, [account]);
  }

  /** What was recorded here before somebody signed in. */
  readGuests(): Promise<readonly CycleEntityRow[]> {
    return this.guests.load(this.database, inOrder, [guestAccount]);
  }

  async readOptions(account: string): Promise<CycleReminderState> {
    const [state] = await this.options.load(this.database, inOrder, [account]);
    return state ?? new CycleReminderState();
  }

  /**
   * Writes rows and settings, all or nothing. With `isMove`, the rows are taken from those recorded before the sign-in.
   */
  async write(
    account: string,
    rows: readonly CycleEntityRow[],
    state: CycleReminderState,
    isMove = false,
  ): Promise<void> {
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
        ...(isMove ? rows.map(({ entityKey }) => removalOfGuest(entityKey)) : []),
        options,
      ]),
    );
  }

  /** Removes what the account has here, as far as the cloud has it. Of a deleted account, all goes. */
  async removeAccount(account: string, isDeleted: boolean): Promise<void> {
    const statements = isDeleted
      ? [`DELETE FROM cycle_entities ${ofAccount}`, `DELETE FROM cycle_options ${ofAccount}`]
      : [`DELETE FROM cycle_entities ${ofAccount} AND dirty = 0`, forgetPlans];
    await runWithReopen(() => this.database.batch(statements.map(sql => ({ sql, values: [account] }))));
  }

  /**
   * Gives the records another account id. Under the new one, the service has seen nothing of what is here, and is told
   * so.
   */
  async moveAccount(former: string, account: string): Promise<void> {
    const cursor = "'$.cursor', max(1, coalesce(payload ->> '$.cursor', 0))";
    const seen = `json_set(payload, ${cursor}, '$.era', coalesce(payload ->> '$.era', '1'))`;
    const values = [account, former];
    await runWithReopen(() =>
      this.database.batch([
        { sql: 'UPDATE OR REPLACE cycle_entities SET account = ? WHERE account = ?', values },
        {
          sql: `UPDATE OR REPLACE cycle_options SET account = ?, payload = ${seen} WHERE account = ?`,
          values,
        },
      ]),
    );
  }
}

/**
 * Forgets how far the cloud was read and when something was expected: all rows will come anew. What is chosen for this
 * device stays.
 */
const forgetPlans = `UPDATE cycle_options SET payload = json_remove(json_set(payload, '$.cursor', 0),
  '$.era', '$.reminder_cycle', '$.reminder_scheduled_at', '$.reminder_plan', '$.local_reminder_plan')
  ${ofAccount} AND json_valid(payload)`;

function removalOfGuest(entityKey: string): Statement {
  const sql = 'DELETE FROM cycle_entities WHERE account = ? AND entity_key = ?';
  return { sql, values: [guestAccount, entityKey] };
}

function readOptions({ payload }: SqlRow): CycleReminderState {
  const json = decodeText(payload);
  if (!isJsonObject(json)) throw new TypeError('An object was expected');
  return CycleReminderState.fromJson(json);
}
