import { runWithReopen } from '../../platform/run_with_reopen.ts';
import type { Secrets } from '../../platform/secrets.ts';
import type { Database, Databases, SqlValue } from '../../platform/sqlite.ts';
import { RowReader } from '../../storage/row_reader.ts';
import { fileSchema } from '../../storage/table_schema.ts';
import { defaultAccountId, specialAccountId, subscriptionAccountId } from './built_in_calendars.ts';
import { type AccountRow, CalendarAccount } from './calendar_account.ts';

const fileName = 'accounts.db';

const secretColumns = ['password', 'token', 'refreshToken'] as const;

const usualAccountIds: readonly string[] = [defaultAccountId, specialAccountId, subscriptionAccountId];

const columnTypes: Readonly<Record<keyof AccountRow, string>> = {
  id: 'TEXT PRIMARY KEY',
  type: 'TEXT',
  displayName: 'TEXT',
  url: 'TEXT',
  username: 'TEXT',
  password: 'TEXT',
  token: 'TEXT',
  refreshToken: 'TEXT',
  tokenExpiredAt: 'TEXT',
  calendars: 'TEXT',
};
const columns = Object.keys(columnTypes) as (keyof AccountRow)[];

export const accountSchema = fileSchema({ version: 1, tables: { accounts: { columns: columnTypes } } });

const writeRow = `INSERT INTO accounts (${columns}) VALUES (${columns.map(() => '?')})
  ON CONFLICT (id) DO UPDATE SET ${columns.map(name => `${name} = excluded.${name}`)}`;

interface StoredAccounts {
  readonly accounts: readonly CalendarAccount[];
  /** Ids of rows that could not be read. They must stay as they are. */
  readonly unreadIds: ReadonlySet<string>;
}

/** The file accounts.db: a row for each account, with its calendars. Passwords and tokens lie with the secrets. */
export class AccountDatabase {
  private readonly database: Database;
  private readonly rows: RowReader<CalendarAccount>;
  /** The secrets as they are stored by now, so that a save writes only what differs. */
  private readonly storedSecrets = new Map<string, string>();

  constructor(
    private readonly databases: Databases,
    private readonly secrets: Secrets,
  ) {
    this.database = databases.openWhenUsed(fileName, accountSchema);
    this.rows = new RowReader(databases, {
      name: 'accounts',
      place: fileName,
      key: 'id',
      fromRow: CalendarAccount.fromRow,
    });
  }

  async readAccounts(): Promise<StoredAccounts> {
    // Most people have only the usual accounts, and then wait for one answer, not for two.
    const [stored] = await Promise.all([this.rows.load(this.database), this.readSecrets(usualAccountIds)]);
    for (const { id, unreadCalendars } of stored) {
      for (const at of unreadCalendars.keys()) this.databases.unread.add(fileName, `${id} ${at}`);
    }
    await this.readSecrets(stored.map(({ id }) => id).filter(id => !usualAccountIds.includes(id)));
    const accounts = stored.map(account => this.withSecrets(account));
    const exposed = accounts.filter((_, place) => secretColumns.some(name => stored[place]?.[name] !== ''));
    if (exposed.length > 0) {
      // Where that fails, the next start tries again.
      await this.moveSecrets(exposed).catch(error => console.error('[AccountDatabase]', error));
    }
    return { accounts, unreadIds: this.rows.unreadKeys };
  }

  /** Stores all these accounts or none. Rows that cannot be read make room for them, and are kept under another id. */
  async saveAccounts(accounts: readonly CalendarAccount[], unreadIds: Iterable<string> = []): Promise<void> {
    const room = this.rows.roomFor(unreadIds);
    if (accounts.length + room.length === 0) return;
    await runWithReopen(() =>
      this.database.transaction(async runner => {
        await runner.batch([
          ...room,
          ...accounts.map(account => ({ sql: writeRow, values: valuesOf(account) })),
        ]);
        for (const account of accounts) await this.writeSecrets(account);
      }),
    );
  }

  async deleteAccount(id: string): Promise<void> {
    await runWithReopen(() =>
      this.database.transaction(async runner => {
        await runner.execute('DELETE FROM accounts WHERE id = ?', [id]);
        for (const name of secretColumns) {
          const key = secretKey(id, name);
          await this.secrets.remove(key);
          this.storedSecrets.delete(key);
        }
      }),
    );
  }

  private async moveSecrets(accounts: readonly CalendarAccount[]): Promise<void> {
    await this.saveAccounts(accounts);
    // The cleared passwords would stay legible in the free space of the file.
    await this.database.execute('VACUUM');
  }

  private async readSecrets(accountIds: readonly string[]): Promise<void> {
    const keys = accountIds.flatMap(id => secretColumns.map(name => secretKey(id, name)));
    await Promise.all(
      keys.map(async key => this.storedSecrets.set(key, (await this.secrets.read(key)) ?? '')),
    );
  }

  /**
   * The account with its secrets. One that stands in the row itself counts more: an earlier version has written it
   * later.
   */
  private withSecrets(account: CalendarAccount): CalendarAccount {
    const [password, token, refreshToken] = secretColumns.map(
      name => account[name] || this.storedSecrets.get(secretKey(account.id, name)),
    );
    return account.copyWith({ password, token, refreshToken });
  }

  private async writeSecrets(account: CalendarAccount): Promise<void> {
    for (const name of secretColumns) {
      const key = secretKey(account.id, name);
      const secret = account[name];
      if (secret === (this.storedSecrets.get(key) ?? '')) continue;
      await (secret === '' ? this.secrets.remove(key) : this.secrets.write(key, secret));
      this.storedSecrets.set(key, secret);
    }
  }
}

function secretKey(accountId: string, column: string): string {
  return `calendar_account:${accountId}:${column}`;
}

function valuesOf(account: CalendarAccount): readonly SqlValue[] {
  const row = account.toRow();
  return columns.map(name => row[name]);
}
