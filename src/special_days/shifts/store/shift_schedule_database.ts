import { runWithReopen } from '../../../platform/run_with_reopen.ts';
import type {
  Database,
  DatabaseSchema,
  Databases,
  SqlRunner,
  SqlValue,
  Statement,
} from '../../../platform/sqlite.ts';
import { deletionFrom, lastIdOf } from '../../../storage/dated_item_database.ts';
import { RowReader } from '../../../storage/row_reader.ts';
import { fileSchema } from '../../../storage/table_schema.ts';
import { UntoldDeletions } from '../../../storage/untold_deletions.ts';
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
  unknown_cloud_fields: 'text',
} as const;
const names = ['id', ...Object.keys(columns)];
const writeRow = `REPLACE INTO arrange (${names}) VALUES (${names.map(() => '?')})`;

const tables = { arrange: { columns: { id: 'integer PRIMARY KEY autoincrement', ...columns } } };

/** The file arranges.db: a row for each plan. */
export class ShiftScheduleDatabase {
  readonly untold: UntoldDeletions;
  private readonly database: Database;
  private readonly rows: RowReader<ShiftPlan>;
  private lastId = 0;

  constructor(databases: Databases) {
    this.database = databases.openWhenUsed(fileName, shiftSchema(databases));
    this.untold = new UntoldDeletions(this.database, {
      arrange: { toRow: (plan: ShiftPlan) => plan.toJson(), fromRow: ShiftPlan.fromJson },
    });
    this.rows = new RowReader(databases, {
      name: 'arrange',
      place: fileName,
      key: 'id',
      fromRow: ShiftPlan.fromJson,
    });
  }

  /** Reads all plans, except those that earlier versions have kept as deleted. */
  async loadPlans(): Promise<readonly ShiftPlan[]> {
    const [plans, lastId] = await Promise.all([
      this.rows.load(this.database, 'WHERE is_delete != 1'),
      lastIdOf(this.database, 'arrange'),
    ]);
    this.lastId = Math.max(this.lastId, lastId);
    return plans;
  }

  /**
   * An id for a new plan; call it only after `loadPlans`. No id is ever given twice, since changes that wait for the
   * cloud name their plan by it.
   */
  newId(): number {
    this.lastId++;
    return this.lastId;
  }

  /** Writes plans, removes others and runs the statements: all of it or nothing. */
  async write(
    plans: readonly ShiftPlan[],
    deletedIds: readonly string[],
    statements: readonly Statement[],
  ): Promise<void> {
    const writes = plans.map(plan => ({ sql: writeRow, values: valuesOf(plan) }));
    const deletion = deletionFrom('arrange', deletedIds);
    await runWithReopen(() => this.database.batch([deletion, ...writes, ...statements]));
  }
}

export function shiftSchema(databases: Databases): DatabaseSchema {
  return fileSchema({ version: 2, tables, fill: runner => bringEarlierPlans(databases, runner) });
}

/**
 * Copies the plans of an earlier version from their own file, which stays as it is. That is part of the upgrade, so
 * that a start that is broken off loses none.
 */
async function bringEarlierPlans(databases: Databases, runner: SqlRunner): Promise<void> {
  if (!(await databases.exists(earlierFileName))) return;
  const earlier = await databases.open(earlierFileName, fileSchema({ version: 1, tables }));
  try {
    const rows = await earlier.query('SELECT * FROM arrange');
    await runner.batch(rows.map(row => ({ sql: writeRow, values: names.map(name => row[name] ?? null) })));
  } finally {
    await earlier.close();
  }
}

function valuesOf(plan: ShiftPlan): readonly SqlValue[] {
  const json = plan.toJson();
  return names.map(name => {
    const value = json[name];
    if (typeof value === 'boolean') return Number(value);
    return value === null || typeof value === 'number' || typeof value === 'string'
      ? value
      : JSON.stringify(value);
  });
}
