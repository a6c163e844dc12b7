import { day } from '../service_clock.ts';
import type { Sql } from '../storage/sql.ts';
import { invalid, Refusal } from '../web/refusal.ts';

/**
 * The time between two openings of the database, for one user. After each, nobody can tell whether the data are an
 * earlier copy of what devices have seen.
 */
export interface Era {
  /** Milliseconds since 1970, which name the era: a later one has a larger number. */
  readonly began: number;
  /** The clock of each kind as the era began. */
  readonly clocks: Readonly<Record<number, number>>;
}

/** How much a device has seen of an era. */
export interface SeenEra {
  readonly era: number;
  readonly clock: number;
}

/** How many eras devices keep in mind. */
const mostTold = 40;
/** How many characters a device may send of its eras. */
export const longestEras = 2_000;
/** Whoever comes back after a longer time finds no texts to merge with. */
const longestAbsence = 90 * day;

/** The present era of a user. It begins with the first request after the database was opened. */
export async function presentEra(
  sql: Sql,
  userId: number,
  now: number,
  clocks: ReadonlyMap<number, number>,
): Promise<Era> {
  const [last] = await sql.run<{
    life: string;
    began: number | null;
    last_life: string | null;
    clocks: string;
  }>(
    `SELECT lives.id AS life, eras.began, eras.life AS last_life, eras.clocks
     FROM lives LEFT JOIN eras ON eras.user_id = ? ORDER BY eras.began DESC LIMIT 1`,
    userId,
  );
  if (last?.began && last.life === last.last_life)
    return { began: last.began, clocks: JSON.parse(last.clocks) };
  const era = { began: Math.max(now, (last?.began ?? 0) + 1), clocks: Object.fromEntries(clocks) };
  await sql.run(
    'INSERT INTO eras (user_id, began, life, clocks) VALUES (?, ?, ?, ?)',
    userId,
    era.began,
    last?.life ?? '',
    JSON.stringify(era.clocks),
  );
  await sql.run('DELETE FROM former_rows WHERE user_id = ? AND kept < ?', userId, now - longestAbsence);
  return era;
}

/** The eras of a user, the oldest first. */
export async function readEras(sql: Sql, userId: number): Promise<readonly Era[]> {
  const rows = await sql.run<{ began: number; clocks: string }>(
    'SELECT began, clocks FROM eras WHERE user_id = ? ORDER BY began',
    userId,
  );
  return rows.map(({ began, clocks }) => ({ began, clocks: JSON.parse(clocks) }));
}

/** Reads the eras that a device has seen, the latest first. How much it has seen of the latest, its cursor tells. */
export function parseEras(text: string, cursor: number): readonly SeenEra[] {
  const seen = text.split(',').map((part, place) => {
    const [era = 0, clock = 0] = part.split('-').map(Number);
    return { era, clock: place === 0 ? cursor : clock };
  });
  const isRight = seen.every(({ era, clock }) => Number.isSafeInteger(era) && Number.isSafeInteger(clock));
  if (!isRight || seen.length > mostTold) throw new Refusal(invalid);
  return seen;
}

/**
 * Writes the eras of a user for devices, the latest first. `returned` are those of which devices have brought back
 * something.
 */
export function formatEras(
  eras: readonly Era[],
  returned: readonly SeenEra[],
  clockOf: (next: Era) => number,
): string {
  const clocks = new Map(returned.map(({ era, clock }) => [era, clock]));
  for (const [place, { began }] of eras.slice(0, -1).entries()) {
    const next = eras[place + 1];
    if (next) clocks.set(began, Math.max(clockOf(next), clocks.get(began) ?? 0));
  }
  const told = [...clocks].sort(([a], [b]) => b - a).map(pair => pair.join('-'));
  return [eras.at(-1)?.began, ...told].slice(0, mostTold).join(',');
}
