import type { Sql } from '../storage/sql.ts';

/** Begins when the database was opened: nobody can tell whether it is an earlier copy of what devices have seen. */
export interface Era {
  /** In milliseconds. It names the era: what is later than a lost one began after it. */
  readonly began: number;
  /** By kind, as they stood then. */
  readonly clocks: Readonly<Record<number, number>>;
}

/** How much a device has seen of an era. */
export interface SeenEra {
  readonly era: number;
  readonly clock: number;
}

/** As many as devices keep in mind. */
const mostTold = 40;

/** The present one of a user. */
export async function presentEra(
  sql: Sql,
  userId: number,
  now: number,
  clocks: ReadonlyMap<number, number>,
): Promise<number> {
  const [last] = await sql.run<{ life: string; began: number | null; last_life: string | null }>(
    `SELECT lives.id AS life, eras.began, eras.life AS last_life
     FROM lives LEFT JOIN eras ON eras.user_id = ? ORDER BY eras.began DESC LIMIT 1`,
    userId,
  );
  if (last?.began && last.life === last.last_life) return last.began;
  const era = Math.max(now, (last?.began ?? 0) + 1);
  await sql.run(
    'INSERT INTO eras (user_id, began, life, clocks) VALUES (?, ?, ?, ?)',
    userId,
    era,
    last?.life ?? '',
    JSON.stringify(Object.fromEntries(clocks)),
  );
  return era;
}

/** The oldest first. */
export async function readEras(sql: Sql, userId: number): Promise<readonly Era[]> {
  const rows = await sql.run<{ began: number; clocks: string }>(
    'SELECT began, clocks FROM eras WHERE user_id = ? ORDER BY began',
    userId,
  );
  return rows.map(({ began, clocks }) => ({ began, clocks: JSON.parse(clocks) }));
}

/** The latest first. Of that, the cursor tells how much was seen. */
export function parseEras(text: string, cursor: number): readonly SeenEra[] {
  return text.split(',').map((part, place) => {
    const [era = 0, clock = 0] = part.split('-').map(Number);
    return { era, clock: place === 0 ? cursor : clock };
  });
}

export function formatEras(eras: readonly Era[], clockOf: (next: Era) => number): string {
  const told = eras.map(({ began }, place) => {
    const next = eras[place + 1];
    return next ? `${began}-${clockOf(next)}` : `${began}`;
  });
  return told.reverse().slice(0, mostTold).join(',');
}
