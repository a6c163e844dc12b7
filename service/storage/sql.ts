export type SqlValue = string | number | null;

export interface Sql {
  /** Each question mark stands for a value; the text itself never holds anything that came with a request. */
  run<Row = unknown>(sql: string, ...values: readonly SqlValue[]): Promise<readonly Row[]>;
}

export interface Database extends Sql {
  /** The other processes that use it. */
  readonly others: Others;
  /**
   * Stores all that `work` does, or nothing. `work` uses only the `Sql` that it is given, and waits for nothing else.
   * With a user it is alone with what belongs to them: all that names that user comes before it or after.
   */
  transaction<T>(work: (sql: Sql) => Promise<T>, userId?: number): Promise<T>;
  /** Gives the disk back what nobody needs any more, while others go on. */
  shrink(): Promise<void>;
  close(): Promise<void>;
}

export interface Others {
  /** Tells the other processes something. While the database is away, it arrives later. */
  tell(text: string): void;
  /** `missed`: some of what they have told may not have come. */
  listen(hear: (text: string) => void, missed: () => void): void;
}

/** Another row has that value already. */
export class TakenError extends Error {}

/** Whether a statement is worth keeping: a longer list of values makes another text each time. */
export function isAskedOften(values: readonly SqlValue[]): boolean {
  return values.length <= 20;
}
