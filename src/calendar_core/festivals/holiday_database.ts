/*
 * Stores holidays in holiday.db, one row for each. A single map ties the fields of a row to their
 * columns, and the insert and update statements as well as their values are built from it, so that
 * names and values keep the same order. Reading goes through a RowReader, which turns rows back
 * into items with HolidayItem.fromRow.
 */
import type { Database, Databases, SqlRunner, SqlValue } from '../../platform/sqlite.ts';
import { RowReader } from '../../storage/row_reader.ts';
import { fileSchema } from '../../storage/table_schema.ts';
import { builtInHolidays } from './built_in_holidays.ts';
import { HolidayItem, type HolidayRow } from './holiday_item.ts';

const columnTypes = {
  id: 'integer PRIMARY KEY autoincrement',
  holiday_type: 'smallint',
  name: 'text',
  short_name: 'text',
  year: 'smallint',
  month: 'smallint',
  day: 'smallint',
  lunar: 'smallint',
  priority: 'smallint',
  enable: 'smallint',
  is_star: 'smallint default 0',
};
/**
 * Leaves out id, which the table gives on insert. The order of the entries is the order of the
 * values in both statements.
 */
const columns: Readonly<Record<keyof HolidayRow, keyof typeof columnTypes>> = {
  type: 'holiday_type',
  name: 'name',
  shortName: 'short_name',
  year: 'year',
  month: 'month',
  day: 'day',
  lunar: 'lunar',
  priority: 'priority',
  enable: 'enable',
  isStar: 'is_star',
};
const fields = Object.keys(columns) as (keyof HolidayRow)[];
const names = Object.values(columns);

/**
 * A list in a template is joined with commas, so this holds ten column names and ten question
 * marks.
 */
const insertRow = `insert into holiday(${names}) values (${names.map(() => '?')})`;
const insertBuiltIn = (runner: SqlRunner) =>
  runner.batch(builtInHolidays().map(holiday => ({ sql: insertRow, values: valuesOf(holiday) })));
/**
 * A file of version 1 has no is_star column. It gains one when opened with this schema, and its
 * holidays start without a star.
 */
const schema = fileSchema({
  version: 2,
  tables: { holiday: { columns: columnTypes } },
  fill: insertBuiltIn,
});
const updateRow = `update holiday set ${names.map(name => `${name} = ?`)} where id = ?`;

/** The file holiday.db. A new one holds the built-in holidays. */
export class HolidayDatabase {
  private readonly database: Database;
  private readonly rows: RowReader<HolidayItem>;

  constructor(databases: Databases) {
    this.database = databases.openWhenUsed('holiday.db', schema);
    this.rows = new RowReader(databases, {
      name: 'holiday',
      place: 'holiday.db',
      key: 'id',
      fromRow: HolidayItem.fromRow,
    });
  }

  readAll(): Promise<readonly HolidayItem[]> {
    return this.rows.load(this.database);
  }

  /** Stores a new holiday and gives its id. */
  async insert(holiday: HolidayItem): Promise<number> {
    return (await this.database.execute(insertRow, valuesOf(holiday))).newRowId;
  }

  async update(holiday: HolidayItem): Promise<void> {
    // The id goes last, to fill the question mark after "where".
    await this.database.execute(updateRow, [...valuesOf(holiday), holiday.id]);
  }

  async delete(id: number): Promise<void> {
    await this.database.execute('delete from holiday where id = ?', [id]);
  }
}

function valuesOf(holiday: HolidayItem): readonly SqlValue[] {
  const row = holiday.toRow();
  // Follows fields, not the order in which toRow happens to list its values.
  return fields.map(name => row[name]);
}
