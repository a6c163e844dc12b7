import type { SqlRow, SqlRunner, SqlValue, Statement, StatementResult } from './sqlite.ts';

/** A result in the form that SQLite gives fastest: the names once, and the values of each row in their order. */
export interface SqlTable {
  /** Values of columns that are the same in every row, and were taken out of the rows. */
  readonly shared?: SqlRow;
  readonly columns: readonly string[];
  readonly values: readonly (readonly SqlValue[])[];
  readonly changedRows: number;
  readonly newRowId: number;
}

/**
 * Takes columns out of the rows that are empty or the same in all of them, as most columns of most tables are, so that
 * they are sent only once.
 */
export function withSharedColumns(table: SqlTable): SqlTable {
  const { columns, values } = table;
  const [first = []] = values;
  const varying = columns.flatMap((_, index) =>
    values.some(row => row[index] !== first[index]) ? index : [],
  );
  const shared = columns.map((column, index) => [column, first[index] ?? null] as const);
  return {
    ...table,
    shared: Object.fromEntries(shared.filter((_, index) => !varying.includes(index))),
    columns: varying.map(index => columns[index] ?? ''),
    values: values.map(row => varying.map(index => row[index] ?? null)),
  };
}

/**
 * Runs statements whose results arrive as tables, which take a fraction of the time to send, and makes rows of them.
 */
export abstract class TableRunner implements SqlRunner {
  abstract runTable(sql: string, values?: readonly SqlValue[]): Promise<SqlTable>;
  /** Runs all of these statements, or none. */
  abstract runTables(statements: readonly Statement[]): Promise<readonly SqlTable[]>;

  async query(sql: string, values?: readonly SqlValue[]): Promise<readonly SqlRow[]> {
    return rowsOf(await this.runTable(sql, values));
  }

  async execute(sql: string, values?: readonly SqlValue[]): Promise<StatementResult> {
    return resultOf(await this.runTable(sql, values));
  }

  async batch(statements: readonly Statement[]): Promise<readonly StatementResult[]> {
    return (await this.runTables(statements)).map(resultOf);
  }
}

function resultOf(table: SqlTable): StatementResult {
  return { rows: rowsOf(table), changedRows: table.changedRows, newRowId: table.newRowId };
}

/**
 * Makes the rows of a table. It copies one row with all names and fills that, which is several times faster than adding
 * names to each row.
 */
export function rowsOf({
  shared,
  columns,
  values,
}: Pick<SqlTable, 'shared' | 'columns' | 'values'>): SqlRow[] {
  const blank: Record<string, SqlValue> = {
    ...shared,
    ...Object.fromEntries(columns.map(column => [column, null])),
  };
  return values.map(rowValues => {
    const row = { ...blank };
    columns.forEach((column, index) => {
      row[column] = rowValues[index] ?? null;
    });
    return row;
  });
}
