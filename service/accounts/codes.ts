import { randomInt, timingSafeEqual } from 'node:crypto';
import { minute, type ServiceClock } from '../service_clock.ts';
import type { Channel } from '../web/fields.ts';
import { Refusal } from '../web/refusal.ts';
import { ShortMemory } from './short_memory.ts';

export const purposes = { signUp: '1', reset: '3', bind: '4' } as const;
export type Purpose = (typeof purposes)[keyof typeof purposes];

const wrong = { phone: -4, email: -24 } as const;
const expired = { phone: -5, email: -25 } as const;
const mostTries = 5;

/** Codes that were sent. They live in memory: after a restart the user asks for another one. */
export class Codes {
  private readonly codes: ShortMemory<{ readonly code: string; readonly sentAt: number; tries: number }>;

  constructor(private readonly clock: ServiceClock) {
    this.codes = new ShortMemory(clock, 10 * minute);
  }

  /** Takes the place of an earlier one. */
  make(purpose: Purpose, address: string): string {
    const code = String(randomInt(1_000_000)).padStart(6, '0');
    this.codes.set(keyOf(purpose, address), { code, sentAt: this.clock.instant, tries: 0 });
    return code;
  }

  /** Until there can be another one. Who has used theirs need not wait. */
  secondsLeft(purpose: Purpose, address: string): number {
    const sent = this.codes.get(keyOf(purpose, address));
    return sent ? Math.max(0, Math.ceil((sent.sentAt + minute - this.clock.instant) / 1000)) : 0;
  }

  forget(purpose: Purpose, address: string): void {
    this.codes.delete(keyOf(purpose, address));
  }

  /** Fails unless it is the right one. It stays good until it is used. */
  check(purpose: Purpose, channel: Channel, address: string, code: string): void {
    const sent = this.codes.get(keyOf(purpose, address));
    if (!sent || sent.tries === mostTries) throw new Refusal(expired[channel]);
    if (timingSafeEqual(Buffer.from(code), Buffer.from(sent.code))) return;
    sent.tries++;
    throw new Refusal(wrong[channel]);
  }

  /** The last step of what it was asked for, so that a failure before does not cost the code. */
  use(purpose: Purpose, channel: Channel, address: string, code: string): void {
    this.check(purpose, channel, address, code);
    this.forget(purpose, address);
  }
}

function keyOf(purpose: Purpose, address: string): string {
  return `${purpose} ${address}`;
}
