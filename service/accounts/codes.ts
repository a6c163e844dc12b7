import { randomInt } from 'node:crypto';
import { minute, type ServiceClock } from '../service_clock.ts';
import type { Database, Sql } from '../storage/sql.ts';
import type { Channel } from '../web/fields.ts';
import { Refusal } from '../web/refusal.ts';
import { hashOf } from './sessions.ts';
import { SharedMemory } from './shared_memory.ts';

export const purposes = { signUp: '1', reset: '3', bind: '4' } as const;
export type CodePurpose = (typeof purposes)[keyof typeof purposes];

const wrong = { phone: -4, email: -24 } as const;
const expired = { phone: -5, email: -25 } as const;
const mostTries = 5;
const lifetime = 10 * minute;

/** What a code is good for, and who asks for it. */
export interface CodeUse {
  readonly purpose: CodePurpose;
  readonly channel: Channel;
  readonly address: string;
  /** Where the request comes from: a device of the user, or a network. */
  readonly place: string;
}

interface SentCode {
  readonly place: string;
  readonly code: string;
  readonly sent: number;
}

/**
 * Codes that were sent. Each place that has asked for one has its own, with tries of its own: whoever asks and guesses for
 * somebody else's address takes nothing from them.
 */
export class Codes {
  private readonly tries: SharedMemory;

  constructor(private readonly parts: { readonly database: Database; readonly clock: ServiceClock }) {
    this.tries = new SharedMemory(parts, 'code', lifetime);
  }

  /** Makes a code that replaces the earlier one from this place. Null when that one is less than a minute old. */
  async make(use: CodeUse): Promise<string | null> {
    const { database, clock } = this.parts;
    const code = String(randomInt(1_000_000)).padStart(6, '0');
    await database.run('DELETE FROM codes WHERE sent <= ?', clock.instant - lifetime);
    const made = await database.run(
      `INSERT INTO codes (address, place, code, sent) VALUES (?, ?, ?, ?)
       ON CONFLICT (address, place) DO UPDATE SET code = excluded.code, sent = excluded.sent
       WHERE codes.sent <= ? RETURNING sent`,
      keyOf(use),
      hashOf(use.place),
      hashOf(keyOf(use) + code),
      clock.instant,
      clock.instant - minute,
    );
    return made.length > 0 ? code : null;
  }

  /** How long somebody has to wait for another code. Whoever has used theirs need not wait. */
  async secondsLeft(use: CodeUse): Promise<number> {
    const own = (await this.sentFor(use)).find(({ place }) => place === hashOf(use.place));
    return own ? Math.max(0, Math.ceil((own.sent + minute - this.parts.clock.instant) / 1000)) : 0;
  }

  /** Forgets a code that could not be sent. */
  async forget(use: CodeUse): Promise<void> {
    const values = [keyOf(use), hashOf(use.place)];
    await this.parts.database.run('DELETE FROM codes WHERE address = ? AND place = ?', ...values);
  }

  /** Fails unless the code is right. It stays good until `use`. */
  async check(use: CodeUse, code: string): Promise<void> {
    const sent = await this.sentFor(use);
    const own = sent.filter(({ place }) => place === hashOf(use.place));
    // Codes sent for other places count as well: people may read their mail elsewhere, or go on over another network.
    const others = sent.filter(sentCode => !own.includes(sentCode));
    let isChecked = false;
    for (const [place, codes] of [
      [`${use.place} ${own[0]?.sent}`, own],
      ['others', others],
    ] as const) {
      const key = `${keyOf(use)} ${place}`;
      if (codes.length === 0 || !(await this.tries.countUp(key, mostTries))) continue;
      isChecked = true;
      if (codes.some(known => known.code === hashOf(keyOf(use) + code))) return this.tries.countDown(key);
    }
    throw new Refusal((isChecked ? wrong : expired)[use.channel]);
  }

  /** Uses up the code, as the last step of what it was asked for: a failure before that does not cost the code. */
  async use(sql: Sql, use: CodeUse, code: string): Promise<void> {
    const used = await sql.run<SentCode>('DELETE FROM codes WHERE address = ? RETURNING code', keyOf(use));
    const isThere = used.some(known => known.code === hashOf(keyOf(use) + code));
    if (!isThere) throw new Refusal(expired[use.channel]);
  }

  private sentFor(use: CodeUse): Promise<readonly SentCode[]> {
    return this.parts.database.run(
      'SELECT place, code, sent FROM codes WHERE address = ? AND sent > ?',
      keyOf(use),
      this.parts.clock.instant - lifetime,
    );
  }
}

function keyOf({ purpose, address }: CodeUse): string {
  return hashOf(`${purpose} ${address}`);
}
