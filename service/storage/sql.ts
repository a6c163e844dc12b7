export type SqlValue = string | number | null;

export interface Sql {
  /** Each question mark stands for a value; the text itself never holds anything that came with a request. */
  run<Row = unknown>(sql: string, ...values: readonly SqlValue[]): Promise<readonly Row[]>;
}

export interface Database extends Sql {
  /** All or nothing. `work` uses only the `Sql` that it is given, and waits for nothing else. */
  transaction<T>(work: (sql: Sql) => Promise<T>): Promise<T>;
  close(): Promise<void>;
}

/** Another row has that value already. */
export class TakenError extends Error {}
