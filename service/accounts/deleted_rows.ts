import { setTimeout as pause } from 'node:timers/promises';
import { forgetReports } from '../reports/report_routes.ts';
import type { Database } from '../storage/sql.ts';

const mostRows = 500;
const mostBytes = 4_000_000;
const large = ['rows', 'former_rows'];

/**
 * Removes what deleted accounts have left, a little at a time: others go on meanwhile. The next start of the service
 * does what is left.
 */
export async function clearDeleted(database: Database): Promise<void> {
  const left = await database.run<{ id: number }>(
    'SELECT id FROM users WHERE id IN (SELECT id FROM deleted_users)',
  );
  for (const { id } of left) {
    for (const table of large) {
      for (let began = Date.now(); await deleteSome(database, table, id); began = Date.now()) {
        await pause(Date.now() - began);
      }
    }
    await forgetReports(database, id);
    await database.run('DELETE FROM users WHERE id = ?', id);
  }
  if (left.length > 0) await database.shrink();
}

/** Deletes some rows of a user, and tells whether there were any. */
async function deleteSome(database: Database, table: string, userId: number): Promise<boolean> {
  const rows = await database.run<{ id: number; bytes: number }>(
    `SELECT id, octet_length(data) AS bytes FROM ${table} WHERE user_id = ? ORDER BY id LIMIT ${mostRows}`,
    userId,
  );
  let bytes = 0;
  const end = rows.findIndex(row => {
    bytes += row.bytes;
    return bytes > mostBytes;
  });
  const last = rows.at(end);
  if (!last) return false;
  await database.run(`DELETE FROM ${table} WHERE user_id = ? AND id <= ?`, userId, last.id);
  return true;
}
