import builtInHolidays from '../../../assets/holiday.json';
import type { Database, Databases, SqlRunner, SqlValue } from '../../platform/sqlite.ts';
import { HolidayItem, type HolidayRow } from './holiday_item.ts';

const createTable = `create table if not exists holiday(
    id integer PRIMARY KEY autoincrement,
    holiday_type smallint,
    name text,
    short_name text,
    year smallint,
    month smallint,
    day smallint,
    lunar smallint,
    priority smallint,
    enable smallint,
    is_star smallint default 0);`;

const columns: Readonly<Record<keyof HolidayRow, string>> = {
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

const insertRow = `insert into holiday(${names}) values (${names.map(() => '?')})`;
const updateRow = `update holiday set ${names.map(name => `${name} = ?`)} where id = ?`;

/** The file holiday.db. A new one holds the built-in holidays. */
export class HolidayDatabase {
  private readonly database: Database;

  constructor(databases: Databases) {
    this.database = databases.openWhenUsed('holiday.db', { version: 2, upgrade });
  }

  async readAll(): Promise<readonly HolidayItem[]> {
    const rows = await this.database.query('select * from holiday');
    return rows.flatMap(row => {
      const holiday = HolidayItem.fromRow(row);
      if (!holiday) console.error(`[HolidayDatabase] row ${row.id} cannot be read`);
      return holiday ?? [];
    });
  }

  /** Gives the new id. */
  async insert(holiday: HolidayItem): Promise<number> {
    return (await this.database.execute(insertRow, valuesOf(holiday))).newRowId;
  }

  async update(holiday: HolidayItem): Promise<void> {
    await this.database.execute(updateRow, [...valuesOf(holiday), holiday.id]);
  }

  async delete(id: number): Promise<void> {
    await this.database.execute('delete from holiday where id = ?', [id]);
  }
}

function valuesOf(holiday: HolidayItem): readonly SqlValue[] {
  const row = holiday.toRow();
  return fields.map(name => row[name]);
}

async function upgrade(runner: SqlRunner, from: number): Promise<void> {
  if (from === 1) {
    await runner.execute('ALTER TABLE holiday ADD COLUMN is_star smallint default 0');
    return;
  }
  await runner.batch([
    { sql: createTable },
    ...readBuiltIn(builtInHolidays).map(values => ({ sql: insertRow, values: [...values, 0] })),
  ]);
}

/** A list of rows: their number in the list, then the columns from holiday_type to enable. */
function readBuiltIn(list: unknown): readonly (readonly SqlValue[])[] {
  if (!Array.isArray(list)) return [];
  return list.map((row: unknown) =>
    Array.isArray(row)
      ? row.slice(1, 10).map((value: unknown) => (typeof value === 'number' ? value : String(value)))
      : [],
  );
}
