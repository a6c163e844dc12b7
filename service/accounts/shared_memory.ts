import { minute, type ServiceClock } from '../service_clock.ts';
import type { Sql } from '../storage/sql.ts';
import { hashOf } from './sessions.ts';

interface Passing {
  readonly value: number;
}

/**
 * Numbers that are forgotten after a while. They lie in the database: all its processes know them, also after a
 * restart.
 */
export class SharedMemory {
  private nextCleaning = 0;

  constructor(
    private readonly parts: { readonly database: Sql; readonly clock: ServiceClock },
    private readonly subject: string,
    private readonly milliseconds: number,
  ) {}

  async get(key: string): Promise<number | null> {
    const { database, clock } = this.parts;
    const [found] = await database.run<Passing>(
      'SELECT value FROM passing WHERE name = ? AND ends > ?',
      this.nameOf(key),
      clock.instant,
    );
    return found?.value ?? null;
  }

  /** Stores a number, whose time begins anew. */
  async set(key: string, value: number): Promise<void> {
    await this.clean();
    const ends = this.parts.clock.instant + this.milliseconds;
    await this.parts.database.run(
      `INSERT INTO passing (name, value, ends) VALUES (?, ?, ?)
       ON CONFLICT (name) DO UPDATE SET value = excluded.value, ends = excluded.ends`,
      this.nameOf(key),
      value,
      ends,
    );
  }

  /** Counts one more, in the time that began with the first. False when there are `most` already. */
  async countUp(key: string, most: number): Promise<boolean> {
    await this.clean();
    const now = this.parts.clock.instant;
    const counted = await this.parts.database.run(
      `INSERT INTO passing (name, value, ends) VALUES (?, 1, ?)
       ON CONFLICT (name) DO UPDATE SET
       value = CASE WHEN passing.ends <= ? THEN 1 ELSE passing.value + 1 END,
       ends = CASE WHEN passing.ends <= ? THEN excluded.ends ELSE passing.ends END
       WHERE passing.ends <= ? OR passing.value < ? RETURNING value`,
      this.nameOf(key),
      now + this.milliseconds,
      now,
      now,
      now,
      most,
    );
    return counted.length > 0;
  }

  async countDown(key: string): Promise<void> {
    await this.parts.database.run(
      'UPDATE passing SET value = value - 1 WHERE name = ? AND value > 0',
      this.nameOf(key),
    );
  }

  private async clean(): Promise<void> {
    const now = this.parts.clock.instant;
    if (now < this.nextCleaning) return;
    this.nextCleaning = now + minute;
    await this.parts.database.run('DELETE FROM passing WHERE ends <= ?', now);
  }

  /** Only hashes are stored, as some keys are addresses of people. */
  private nameOf(key: string): string {
    return hashOf(`${this.subject} ${key}`);
  }
}
