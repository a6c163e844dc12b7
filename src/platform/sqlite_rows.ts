import type { SqlRow, SqlRunner, SqlValue, Statement, StatementResult } from './sqlite.ts';

/** A result as SQLite gives it fastest: the names once, and the values of each row in their order. */
export interface SqlTable {
  /** Columns that hold the same in every row, if they were taken out. */
  readonly shared?: SqlRow;
  readonly columns: readonly string[];
  readonly values: readonly (readonly SqlValue[])[];
  readonly changedRows: number;
  readonly newRowId: number;
}

/** Most columns of most tables hold nothing, or always the same: that need not be read and sent row by row. */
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

/** Makes the rows from tables, which cross a connection in a fraction of the time. */
export abstract class TableRunner implements SqlRunner {
  abstract runTable(sql: string, values?: readonly SqlValue[]): Promise<SqlTable>;
  /** All of them or none. */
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

/** Filling copies of one row with all names is several times faster than adding names row by row. */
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
