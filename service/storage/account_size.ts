import { ShortMemory } from '../accounts/short_memory.ts';
import { hour, type ServiceClock } from '../service_clock.ts';
import type { Call, Routes } from '../web/call.ts';
import { Refusal } from '../web/refusal.ts';
import type { Sql } from './sql.ts';

const noRoom = -30;
/** Requests that may make an account larger. */
const growing: readonly string[] = [
  'POST /sync/push',
  'POST /sync/return',
  'POST /share',
  'POST /reminders/report',
];
/** Measuring takes a moment, so it waits until this much has come. */
const unmeasuredBytes = 1_000_000;
/** What a deletion may leave of a record beside its mark. */
const longestRest = 200;
/** How many items a request may have. */
const mostDeleted = 50;

/** How many bytes an account keeps here. */
export async function sizeOfAccount(sql: Sql, userId: number): Promise<number> {
  const tables = [
    'SELECT SUM(octet_length(data) + octet_length(user_data) + octet_length(client_id)) AS bytes FROM rows WHERE user_id = ?',
    'SELECT SUM(octet_length(data)) AS bytes FROM former_rows WHERE user_id = ?',
    'SELECT SUM(octet_length(content)) AS bytes FROM reminders WHERE user_id = ?',
    'SELECT SUM(octet_length(body)) AS bytes FROM shares WHERE user_id = ?',
  ];
  let total = 0;
  for (const table of tables) total += (await sql.run<{ bytes: number }>(table, userId))[0]?.bytes ?? 0;
  return total;
}

interface LimitParts {
  readonly database: Sql;
  readonly clock: ServiceClock;
  readonly mostBytes: number;
}

/** Lets accounts keep no more than so many bytes. Requests that only delete always go through. */
export function withinSize(routes: Routes, { database, clock, mostBytes }: LimitParts): Routes {
  const unmeasured = new ShortMemory<number>(clock, hour);

  async function check({ session: { userId }, size, fields }: Call) {
    const since = (unmeasured.get(`${userId}`) ?? 0) + size;
    unmeasured.set(`${userId}`, since);
    if (since < unmeasuredBytes) return;
    const hasRoom = async () => (await sizeOfAccount(database, userId)) + size <= mostBytes;
    if (!(await hasRoom())) {
      if (await isDeletion(database, userId, fields.values.data)) return;
      // Hardly anybody ever needs former rows.
      await database.run('DELETE FROM former_rows WHERE user_id = ?', userId);
      if (!(await hasRoom())) throw new Refusal(noRoom);
    }
    unmeasured.delete(`${userId}`);
  }

  return Object.fromEntries(
    Object.entries(routes).map(([name, route]) => {
      const handle = async (call: Call) => {
        await check(call);
        return route.handle(call);
      };
      return [name, growing.includes(name) ? { ...route, handle } : route];
    }),
  );
}

/** Whether all items only delete rows that are there. */
async function isDeletion(database: Sql, userId: number, items: unknown): Promise<boolean> {
  if (!Array.isArray(items)) return false;
  const isShort = items.every(
    item => Number(item?.is_delete) === 1 && !item.data && String(item.user_data ?? '').length <= longestRest,
  );
  const ids = isShort ? items.map(({ id }) => Number(id)).filter(Number.isSafeInteger) : [];
  if (ids.length === 0 || ids.length > mostDeleted) return false;
  const rows = await database.run(
    `SELECT id FROM rows WHERE user_id = ? AND id IN (${ids.map(() => '?')})`,
    userId,
    ...ids,
  );
  return rows.length === items.length;
}
