/*
 * Keeps the accounts in a SQLite file and writes them together with whatever statements the caller
 * adds. Loading and saving share one row reader, which knows the rows that could not be read and
 * yields the statements that make room for new ones.
 */
import { runWithReopen } from '../../platform/run_with_reopen.ts';
import type { Database, Databases, Statement } from '../../platform/sqlite.ts';
import { writeRowsOf } from '../../storage/item_file.ts';
import { RowReader } from '../../storage/row_reader.ts';
import { fileSchema } from '../../storage/table_schema.ts';
import { UntoldDeletions } from '../../storage/untold_deletions.ts';
import { TodoAccount, type TodoAccountRow } from './todo_account.ts';
import { TodoList } from './todo_list.ts';

const fileName = 'todo_accounts.db';

const columnTypes: Readonly<Record<keyof TodoAccountRow, string>> = {
  id: 'TEXT PRIMARY KEY',
  type: 'INTEGER',
  displayName: 'TEXT',
  email: 'TEXT',
  lists: 'TEXT',
};
/**
 * This order fixes both the write statement and the values in saveAccounts, so the two must keep
 * using the same array.
 */
const columns = Object.keys(columnTypes) as (keyof TodoAccountRow)[];
export const todoAccountSchema = fileSchema({ version: 1, tables: { accounts: { columns: columnTypes } } });
const writeRows = writeRowsOf({ name: 'accounts', columns });

interface StoredAccounts {
  readonly accounts: readonly TodoAccount[];
  /** Ids of rows that could not be read. They must stay as they are. */
  readonly unreadIds: ReadonlySet<string>;
}

/** The file todo_accounts.db: a row for each account, with its lists. */
export class TodoAccountDatabase {
  readonly untold: UntoldDeletions;
  private readonly database: Database;
  private readonly rows: RowReader<TodoAccount>;

  constructor(private readonly databases: Databases) {
    this.database = databases.openWhenUsed(fileName, todoAccountSchema);
    // Works on the same database as the accounts, so both share one file.
    this.untold = new UntoldDeletions(this.database, {
      todoList: { toRow: (list: TodoList) => list.toMap(), fromRow: TodoList.fromMap },
    });
    this.rows = new RowReader(databases, {
      name: 'accounts',
      place: fileName,
      key: 'id',
      fromRow: TodoAccount.fromJson,
    });
  }

  async readAccounts(): Promise<StoredAccounts> {
    const accounts = await this.rows.load(this.database);
    for (const { id, unreadLists } of accounts) {
      // The number is the position among the unread lists, not in the stored column: two unread
      // lists of one account are noted with 0 and 1.
      for (const at of unreadLists.keys()) this.databases.unread.add(fileName, `${id} ${at}`);
    }
    return { accounts, unreadIds: this.rows.unreadKeys };
  }

  /** Stores accounts and runs the statements: all of it or nothing. Rows that cannot be read make room. */
  async saveAccounts(accounts: readonly TodoAccount[], statements: readonly Statement[] = []): Promise<void> {
    const rows = accounts.map(account => {
      const row = account.toMap();
      return columns.map(name => row[name]);
    });
    // Stands before the write in the batch, because an unreadable row may hold the primary key
    // that a new account needs.
    const room = this.rows.roomFor(accounts.map(({ id }) => id));
    // The rows travel as one JSON text, an array of value arrays, so one statement serves for
    // however many accounts there are.
    const write = { sql: writeRows, values: [JSON.stringify(rows)] };
    await runWithReopen(() => this.database.batch([...room, write, ...statements]));
  }
}
