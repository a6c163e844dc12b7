import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { basename } from 'node:path';
import type { DatabasePlan } from '../../device/databases/mending/database_plan.ts';
import { errorCode, replaceFile } from './disk.ts';

/**
 * A database has its plan in its first page. A copy in a file with this ending finds the rows when that page is
 * damaged.
 */
export const planEnding = '.plan';

export function readKeptPlan(path: string): DatabasePlan | null {
  try {
    const { check, ...plan } = JSON.parse(readFileSync(path + planEnding, 'utf8'));
    // Plans that earlier versions have kept have no check.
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

/** Without a check, a wrong letter in the kept plan could pass for one in the file. */
function checkOf(plan: DatabasePlan): string {
  return createHash('sha256').update(JSON.stringify(plan)).digest('hex');
}
