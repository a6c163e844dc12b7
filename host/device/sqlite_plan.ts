import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { basename } from 'node:path';
import type { DatabasePlan } from '../../device/databases/mending/database_plan.ts';
import { errorCode, replaceFile } from './disk.ts';

/** The file's own plan lies in its first page. A copy beside it finds the rows when that one is damaged. */
export const planEnding = '.plan';

export function readKeptPlan(path: string): DatabasePlan | null {
  try {
    const { check, ...plan } = JSON.parse(readFileSync(path + planEnding, 'utf8'));
    // Those of earlier versions have none.
    if (check === undefined || check === checkOf(plan)) return plan;
    throw new Error(`${basename(path)}${planEnding} is damaged`);
  } catch (error) {
    if (errorCode(error) !== 'ENOENT') console.error('[readKeptPlan]', error);
    return null;
  }
}

export function keepPlan(path: string, plan: DatabasePlan): Promise<void> {
  return replaceFile(path + planEnding, JSON.stringify({ ...plan, check: checkOf(plan) }));
}

/** A wrong letter in the kept plan must not pass for one in the file. */
function checkOf(plan: DatabasePlan): string {
  return createHash('sha256').update(JSON.stringify(plan)).digest('hex');
}
