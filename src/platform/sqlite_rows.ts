import type { SqlRow, SqlValue, StatementResult } from './sqlite.ts';

/** A result as SQLite gives it fastest: the names once, and the values of each row in their order. */
export interface SqlTable {
  readonly columns: readonly string[];
  readonly values: readonly (readonly SqlValue[])[];
  readonly changedRows: number;
  readonly newRowId: number;
}

export function resultOf(table: SqlTable): StatementResult {
  return { rows: rowsOf(table), changedRows: table.changedRows, newRowId: table.newRowId };
}

/** Filling copies of one row with all names is several times faster than adding names row by row. */
export function rowsOf({ columns, values }: Pick<SqlTable, 'columns' | 'values'>): SqlRow[] {
  const blank: Record<string, SqlValue> = Object.fromEntries(columns.map(column => [column, null]));
  return values.map(rowValues => {
    const row = { ...blank };
    columns.forEach((column, index) => {
      row[column] = rowValues[index] ?? null;
    });
    return row;
  });
}
