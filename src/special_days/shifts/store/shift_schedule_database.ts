import { runWithReopen } from '../../../platform/run_with_reopen.ts';
import type {
  Database,
  Databases,
  SqlRow,
  SqlRunner,
  SqlValue,
  Statement,
} from '../../../platform/sqlite.ts';
import { ShiftPlan } from '../plan/shift_plan.ts';

const fileName = 'arranges.db';
const earlierFileName = 'cvcal_arrange.db';

const columns = {
  sync_id: 'bigint',
  name: 'text',
  work_list: 'text',
  date_work_map: 'text',
  start_year: 'smallint',
  start_month: 'smallint',
  start_day: 'smallint',
  end_year: 'smallint',
  end_month: 'smallint',
  end_day: 'smallint',
  enable: 'smallint',
  is_sync: 'smallint',
  is_delete: 'smallint',
} as const;
const names = Object.keys(columns);

const createTable = `CREATE TABLE IF NOT EXISTS arrange (id integer PRIMARY KEY autoincrement, ${Object.entries(
  columns,
).map(column => column.join(' '))})`;

/** The file arranges.db: a row for each plan. */
export class ShiftScheduleDatabase {
  private readonly database: Database;

  constructor(databases: Databases) {
    this.database = open(databases);
  }

  /** Without the deleted ones. A row that cannot be read is left out and left in place. */
  async loadPlans(): Promise<readonly ShiftPlan[]> {
    const rows = await runWithReopen(() => this.database.query('SELECT * FROM arrange WHERE is_delete != 1'));
    return rows.flatMap(row => readPlan(row) ?? []);
  }

  /** Gives the new id. */
  async insertPlan(plan: ShiftPlan): Promise<number> {
    return (await this.database.execute(insertRow(names), valuesOf(plan))).newRowId;
  }

  /** All of them or none. */
  async updatePlans(plans: readonly ShiftPlan[]): Promise<void> {
    const updates = plans.map<Statement>(plan => ({
      sql: `UPDATE arrange SET ${names.map(name => `${name} = ?`)} WHERE id = ?`,
      values: [...valuesOf(plan), plan.id],
    }));
    await runWithReopen(() => this.database.batch(updates));
  }
}

function open(databases: Databases): Database {
  return databases.openWhenUsed(fileName, {
    version: 1,
    async upgrade(runner) {
      await runner.execute(createTable);
      await bringEarlierPlans(databases, runner);
    },
  });
}

/** Within the upgrade, so that a start that is broken off loses none. Their own file stays as it is. */
async function bringEarlierPlans(databases: Databases, runner: SqlRunner): Promise<void> {
  if (!(await databases.exists(earlierFileName))) return;
  const earlier = await databases.open(earlierFileName, {
    version: 1,
    upgrade: async own => void (await own.execute(createTable)),
  });
  try {
    const rows = await earlier.query('SELECT * FROM arrange');
    const rowNames = ['id', ...names];
    await runner.batch(
      rows.map(row => ({ sql: insertRow(rowNames), values: rowNames.map(name => row[name] ?? null) })),
    );
  } finally {
    await earlier.close();
  }
}

function insertRow(rowNames: readonly string[]): string {
  return `INSERT INTO arrange (${rowNames}) VALUES (${rowNames.map(() => '?')})`;
}

function valuesOf(plan: ShiftPlan): readonly SqlValue[] {
  const json = plan.toJson();
  return names.map(name => {
    const value = json[name];
    if (typeof value === 'boolean') return Number(value);
    return typeof value === 'number' || typeof value === 'string' ? value : JSON.stringify(value);
  });
}

function readPlan(row: SqlRow): ShiftPlan | null {
  try {
    return ShiftPlan.fromJson(row);
  } catch {
    // What the error says may quote the row.
    console.error(`[ShiftScheduleDatabase] row ${row.id} cannot be read`);
    return null;
  }
}
