import { StartOnce } from '../base/async/start_once.ts';
import type { Database, SqlRunner, SqlValue, Statement } from './sqlite.ts';

/** A database that is opened by the first call to it. */
export class DatabaseWhenUsed implements Database {
  private readonly opened: StartOnce<Database>;

  constructor(open: () => Promise<Database>) {
    this.opened = new StartOnce(open);
  }

  async query(sql: string, values?: readonly SqlValue[]) {
    return (await this.opened.run()).query(sql, values);
  }

  async execute(sql: string, values?: readonly SqlValue[]) {
    return (await this.opened.run()).execute(sql, values);
  }

  async batch(statements: readonly Statement[]) {
    return (await this.opened.run()).batch(statements);
  }

  async transaction<T>(work: (runner: SqlRunner) => Promise<T>): Promise<T> {
    return (await this.opened.run()).transaction(work);
  }

  async close(): Promise<void> {
    await (await this.opened.run()).close();
  }
}
