import { runWithReopen } from '../../platform/run_with_reopen.ts';
import type { Database, Databases, SqlRow } from '../../platform/sqlite.ts';
import { writeRowsOf } from '../../storage/item_database.ts';
import { createTable } from '../../storage/table_schema.ts';
import { TodoAccount, type TodoAccountRow } from './todo_account.ts';

const columnTypes: Readonly<Record<keyof TodoAccountRow, string>> = {
  id: 'TEXT PRIMARY KEY',
  type: 'INTEGER',
  displayName: 'TEXT',
  email: 'TEXT',
  lists: 'TEXT',
};
const columns = Object.keys(columnTypes) as (keyof TodoAccountRow)[];
const writeRows = writeRowsOf({ name: 'accounts', columns });

/** Of rows that could not be read and have been replaced. */
const unreadPrefix = 'unread:';

interface StoredAccounts {
  readonly accounts: readonly TodoAccount[];
  /** Of rows that could not be read. They must stay as they are. */
  readonly unreadIds: ReadonlySet<string>;
}

/** The file todo_accounts.db: a row for each account, with its lists. */
export class TodoAccountDatabase {
  private readonly database: Database;

  constructor(databases: Databases) {
    this.database = databases.openWhenUsed('todo_accounts.db', {
      version: 1,
      upgrade: runner => createTable(runner, 'accounts', columnTypes),
    });
  }

  async readAccounts(): Promise<StoredAccounts> {
    const rows = await runWithReopen(() => this.database.query('SELECT * FROM accounts ORDER BY rowid'));
    const unreadIds = new Set<string>();
    const accounts = rows.flatMap(row => {
      if (String(row.id).startsWith(unreadPrefix)) return [];
      const account = readAccount(row);
      if (!account) unreadIds.add(String(row.id));
      return account ?? [];
    });
    return { accounts, unreadIds };
  }

  /** All of them or none. Rows that cannot be read make room for them, and are kept under another id. */
  async saveAccounts(accounts: readonly TodoAccount[], unreadIds: readonly string[] = []): Promise<void> {
    const rows = accounts.map(account => {
      const row = account.toMap();
      return columns.map(name => row[name]);
    });
    // Where the connection broke off, this may be done a second time.
    const moves = unreadIds.map(id => ({
      sql: 'UPDATE OR IGNORE accounts SET id = ? WHERE id = ?',
      values: [`${unreadPrefix}${crypto.randomUUID()}:${id}`, id],
    }));
    const write = { sql: writeRows, values: [JSON.stringify(rows)] };
    await runWithReopen(() => this.database.batch([...moves, write]));
  }
}

function readAccount(row: SqlRow): TodoAccount | null {
  try {
    return TodoAccount.fromJson(row);
  } catch {
    // What the error says may quote the row.
    console.error(`[TodoAccountDatabase] row ${row.id} cannot be read`);
    return null;
  }
}
