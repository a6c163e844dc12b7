import { readFileSync } from 'node:fs';
import type Sqlite from 'better-sqlite3';
import { errorCode, replaceFile } from './disk.ts';

export interface PlanPart {
  readonly type: string;
  readonly name: string;
  readonly sql: string;
  readonly rootpage: number;
}

/** How a database file is built: its tables first, then what belongs to them. */
export interface DatabasePlan {
  readonly version: number;
  readonly parts: readonly PlanPart[];
}

/** The file's own plan lies in its first page. A copy beside it finds the rows when that one is damaged. */
export const planEnding = '.plan';

/** One value, so that whoever has a connection can ask for it. */
export const planQuery = `SELECT json_object(
  'version', (SELECT user_version FROM pragma_user_version),
  'parts', json_group_array(json_object('type', type, 'name', name, 'sql', sql, 'rootpage', rootpage)
    ORDER BY type <> 'table', rootpage, name)
) FROM sqlite_master WHERE sql IS NOT NULL AND name NOT LIKE 'sqlite!_%' ESCAPE '!'`;

export function readPlan(sqlite: Sqlite.Database): DatabasePlan {
  return JSON.parse(sqlite.prepare<[], string>(planQuery).pluck().get() ?? '');
}

export function readKeptPlan(path: string): DatabasePlan | null {
  try {
    return JSON.parse(readFileSync(path + planEnding, 'utf8'));
  } catch (error) {
    if (errorCode(error) !== 'ENOENT') console.error('[readKeptPlan]', error);
    return null;
  }
}

/** As a rule it is there. To look takes no time, and the first page waits for each file to be opened. */
export async function keepPlan(path: string, plan: string): Promise<void> {
  if (JSON.stringify(readKeptPlan(path)) !== plan) await replaceFile(path + planEnding, plan);
}
