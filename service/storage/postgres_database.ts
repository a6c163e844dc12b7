import pg from 'pg';
import { type Database, type Sql, type SqlValue, TakenError } from './sql.ts';

const int8 = 20;
const uniqueViolation = '23505';

export class PostgresDatabase implements Database {
  private readonly pool: pg.Pool;

  constructor(address: string) {
    this.pool = new pg.Pool({
      connectionString: address,
      types: {
        // All our numbers are exact in JavaScript.
        getTypeParser: (type, format) => (type === int8 ? Number : pg.types.getTypeParser(type, format)),
      },
    });
    // The database was restarted; the next request gets a new connection.
    this.pool.on('error', () => {});
  }

  run<Row>(sql: string, ...values: readonly SqlValue[]): Promise<readonly Row[]> {
    return execute(this.pool, sql, values);
  }

  async transaction<T>(work: (sql: Sql) => Promise<T>): Promise<T> {
    const client = await this.pool.connect();
    let failure: unknown;
    try {
      await client.query('BEGIN');
      const result = await work({ run: (sql, ...values) => execute(client, sql, values) });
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

  close(): Promise<void> {
    return this.pool.end();
  }
}

async function execute<Row>(
  client: Pick<pg.Pool, 'query'>,
  sql: string,
  values: readonly SqlValue[],
): Promise<readonly Row[]> {
  let count = 0;
  const numbered = sql.replace(/\?/g, () => `$${++count}`);
  try {
    return (await client.query(numbered, [...values])).rows as Row[];
  } catch (error) {
    const isTaken = error instanceof pg.DatabaseError && error.code === uniqueViolation;
    throw isTaken ? new TakenError() : error;
  }
}
