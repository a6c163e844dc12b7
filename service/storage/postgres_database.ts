import pg from 'pg';
import { KeyedTaskLock } from '../../src/base/async/keyed_task_lock.ts';
import { PostgresNotices } from './postgres_notices.ts';
import { type Database, isAskedOften, type Sql, type SqlValue, TakenError } from './sql.ts';

const int8 = 20;
const uniqueViolation = '23505';
const patienceMs = 10_000;
/** A query that waits for so long has lost its connection. */
const longestQueryMs = 60_000;

export class PostgresDatabase implements Database {
  readonly others: PostgresNotices;
  private readonly pool: pg.Pool;
  /** One user has one connection at a time, however much their devices ask for. */
  private readonly users = new KeyedTaskLock();
  /** Names of statements, which are prepared once for each connection. */
  private readonly names = new Map<string, string>();

  constructor(address: string) {
    const connection = { connectionString: address, keepAlive: true, connectionTimeoutMillis: patienceMs };
    this.others = new PostgresNotices({ ...connection, query_timeout: patienceMs });
    this.pool = new pg.Pool({
      ...connection,
      query_timeout: longestQueryMs,
      types: {
        // All our numbers are exact in JavaScript.
        getTypeParser: (type, format) => (type === int8 ? Number : pg.types.getTypeParser(type, format)),
      },
    });
    // When the database is restarted, that costs what is under way, and the next request gets a new connection.
    this.pool.on('error', () => {});
    this.pool.on('connect', client => void client.on('error', () => {}));
  }

  run<Row>(sql: string, ...values: readonly SqlValue[]): Promise<readonly Row[]> {
    return this.execute(this.pool, sql, values);
  }

  async transaction<T>(work: (sql: Sql) => Promise<T>, userId?: number): Promise<T> {
    if (userId === undefined) return this.transact(work);
    const alone = async (sql: Sql) => {
      // Alone in other processes, too. Unlike the lock of a row, this writes nothing.
      await sql.run('SELECT pg_advisory_xact_lock(?)', userId);
      return work(sql);
    };
    return (await this.users.runWithKey(`${userId}`, () => this.transact(alone))) as T;
  }

  /** The server gives back room by itself. */
  async shrink(): Promise<void> {}

  async close(): Promise<void> {
    await this.others.close();
    await this.pool.end();
  }

  private async transact<T>(work: (sql: Sql) => Promise<T>): Promise<T> {
    const client = await this.pool.connect();
    let failure: unknown;
    try {
      await client.query('BEGIN');
      const result = await work({ run: (sql, ...values) => this.execute(client, sql, values) });
      await client.query('COMMIT');
      return result;
    } catch (error) {
      await client.query('ROLLBACK').catch(broken => {
        failure = broken;
      });
      throw error;
    } finally {
      client.release(failure !== undefined);
    }
  }

  private async execute<Row>(
    client: Pick<pg.Pool, 'query'>,
    sql: string,
    values: readonly SqlValue[],
  ): Promise<readonly Row[]> {
    let count = 0;
    const text = sql.replace(/\?/g, () => `$${++count}`);
    const name = isAskedOften(values) ? this.nameOf(text) : undefined;
    try {
      return (await client.query({ name, text, values: [...values] })).rows as Row[];
    } catch (error) {
      const isTaken = error instanceof pg.DatabaseError && error.code === uniqueViolation;
      throw isTaken ? new TakenError() : error;
    }
  }

  private nameOf(text: string): string {
    const name = this.names.get(text) ?? `q${this.names.size}`;
    this.names.set(text, name);
    return name;
  }
}
