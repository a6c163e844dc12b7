import { isJsonObject } from '../../base/text/json_object.ts';

/** A row of a table. Null is what the forecast does not know. */
export type Row<Name extends string> = { readonly [Key in Name | 'time']: number | null };

/** The rows of a table that comes as one list for each column. */
export function readRows<Name extends string>(table: unknown, names: readonly Name[]): readonly Row<Name>[] {
  if (!isJsonObject(table) || !Array.isArray(table.time)) return [];
  const columns = ['time' as const, ...names].map(name => [name, table[name]] as const);
  return table.time.map((_, row) => {
    const values = columns.map(([name, column]) => [name, numberIn(column, row)]);
    return Object.fromEntries(values);
  });
}

function numberIn(column: unknown, row: number): number | null {
  const value: unknown = Array.isArray(column) ? column[row] : null;
  return typeof value === 'number' ? value : null;
}
