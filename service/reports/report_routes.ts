import { createHash, timingSafeEqual } from 'node:crypto';
import type { ServiceClock } from '../service_clock.ts';
import type { Database, Sql } from '../storage/sql.ts';
import { type Call, open, type Routes } from '../web/call.ts';
import { invalid, Refusal } from '../web/refusal.ts';

const mostActions = 100;
const mostEvents = 50;

/** Requests by which apps report how they are used. Only for apps that know the token of the service. */
export function reportRoutes(database: Database, clock: ServiceClock, token: string): Routes {
  const reported = (handle: (call: Call) => Promise<object>) =>
    open(call => {
      if (!isSame(String(call.headers['x-report-token'] ?? ''), token)) throw new Refusal(invalid, 404);
      return handle(call);
    });

  /** Counts how often something was done on a day, and nothing of who it was. */
  async function countAction({ fields }: Call) {
    const action = fields.integer('action');
    if (action < 0 || action >= mostActions) throw new Refusal(invalid);
    const today = new Date(clock.instant).toISOString().slice(0, 10);
    await database.run(
      `INSERT INTO reports (batch_id, body, time) VALUES (?, '1', ?)
       ON CONFLICT (batch_id) DO UPDATE SET body = CAST(CAST(reports.body AS BIGINT) + 1 AS TEXT)`,
      `action ${action} ${today}`,
      clock.instant,
    );
    return {};
  }

  /** Stores a batch once. An app that has lost the answer sends it again. */
  async function storeBatch({ fields }: Call) {
    const batch = fields.text('batch_id');
    const events = fields.list('events');
    // Only names of what is counted above have blanks.
    if (!/^[\w-]+$/.test(batch) || events.length === 0 || events.length > mostEvents)
      throw new Refusal(invalid);
    await database.run(
      'INSERT INTO reports (batch_id, body, time) VALUES (?, ?, ?) ON CONFLICT (batch_id) DO NOTHING',
      batch,
      fields.toJson(),
      clock.instant,
    );
    // A device may have kept the batch while the account ended.
    for (const id of usersIn(fields.toJson())) {
      const [user] = await database.run('SELECT id FROM users WHERE id = ?', id);
      if (!user) await forgetReports(database, id);
    }
    return {};
  }

  return { 'GET /report/action': reported(countAction), 'POST /report/event': reported(storeBatch) };
}

/**
 * Removes the reports of somebody whose account ends. What others did in the same half minute on that device goes too.
 */
export async function forgetReports(sql: Sql, userId: number): Promise<void> {
  await sql.run('DELETE FROM reports WHERE body LIKE ?', `%"__ctx_user_id":"${userId}"%`);
}

function usersIn(body: string): ReadonlySet<number> {
  const ids = [...body.matchAll(/"__ctx_user_id":"([1-9]\d{0,14})"/g)].map(([, id]) => Number(id));
  return new Set(ids);
}

function isSame(given: string, expected: string): boolean {
  const [a, b] = [given, expected].map(text => createHash('sha256').update(text).digest());
  return a !== undefined && b !== undefined && timingSafeEqual(a, b);
}
