import { createHash } from 'node:crypto';
import type { PushSubscription } from 'web-push';
import type { PushedItem } from '../../src/platform/pushed_reminder.ts';
import { FewAtOnce } from '../few_at_once.ts';
import { reminderPush } from '../reminders/reminder_text.ts';
import { endOfReported, type ReminderContent } from '../reminders/reported_reminder.ts';
import { day, minute, type ServiceClock } from '../service_clock.ts';
import type { Database, Sql } from '../storage/sql.ts';
import type { PushOutcome, PushSender } from './push_sender.ts';

interface PushParts {
  readonly clock: ServiceClock;
  readonly database: Database;
  readonly sender: Pick<PushSender, 'send'>;
  readonly print: (line: string) => void;
}

export interface WaitingPush {
  readonly session_id: string;
  readonly item: string;
  readonly trigger_time: number;
  readonly message: string;
}

export interface StoredPush extends PushedItem {
  readonly content?: ReminderContent;
  /** heard: the phone has shown it. early: the clock that counts by now is yet to come to it. */
  readonly state?: 'heard' | 'early';
}

interface FarewellRow extends Phone {
  readonly endpoint: string;
  readonly message: string;
  readonly ends: number;
}

interface Phone {
  readonly subscription: string;
  readonly is_silent: number;
}

/** Push services keep nothing for longer. */
const longestLifetime = 28 * day;

/** What phones are to be told, each until its push service has taken it. */
export class Pushes {
  private readonly sending = new Set<Promise<void>>();
  /** How many pushes one push service gets at a time. */
  private readonly turns = new FewAtOnce(50);
  private isEnding = false;

  constructor(private readonly parts: PushParts) {}

  /** Whether any phone may have to hear something: else there is nothing to look for. */
  async hasSubscriptions(): Promise<boolean> {
    const { database } = this.parts;
    const waiting = await database.run(
      'SELECT 1 FROM subscriptions UNION ALL SELECT 1 FROM farewells LIMIT 1',
    );
    return waiting.length > 0;
  }

  /** Adds a push to all phones of the user, once. `item` names what it is about, whoever has reported it. */
  async add(sql: Sql, item: string, message: PushedItem, content: ReminderContent): Promise<void> {
    const { instant } = this.parts.clock;
    const phones = await sql.run<{ readonly session_id: string }>(
      `SELECT session_id FROM subscriptions JOIN sessions ON sessions.id = session_id
       WHERE user_id = ? AND since <= ?`,
      message.user_id,
      message.trigger_time,
    );
    for (const { session_id: phone } of phones) {
      await sql.run(
        `INSERT INTO pushes (session_id, item, trigger_time, message, next_try) VALUES (?, ?, ?, ?, ?)
         ON CONFLICT (session_id, item, trigger_time) DO NOTHING`,
        phone,
        item,
        message.trigger_time,
        JSON.stringify({ ...message, content }),
        instant,
      );
    }
  }

  /** Sends what is due. It waits for no push service: one that is slow holds up nobody else. */
  async sendDue(): Promise<void> {
    const { clock, database } = this.parts;
    const now = clock.instant;
    // Should the service end before there is an answer, the next one tries again.
    const due = await database.run<WaitingPush>(
      `UPDATE pushes SET next_try = ? WHERE next_try <= ?
       RETURNING session_id, item, trigger_time, message`,
      now + minute,
      now,
    );
    const last = await database.run<FarewellRow>(
      `UPDATE farewells SET next_try = ? WHERE next_try <= ?
       RETURNING endpoint, subscription, is_silent, message, ends`,
      now + minute,
      now,
    );
    for (const push of due) this.begin(this.send(push));
    for (const farewell of last) this.begin(this.sendLast(farewell));
  }

  /** Ends after the pushes that are under way. The next service sends the others. */
  async stop(): Promise<void> {
    this.isEnding = true;
    await this.rest();
  }

  /** Waits until no answer is awaited any more. */
  async rest(): Promise<void> {
    await Promise.all(this.sending);
  }

  private begin(work: Promise<void>): void {
    const sent = work
      .catch(() => this.parts.print('A push was not sent'))
      .finally(() => this.sending.delete(sent));
    this.sending.add(sent);
  }

  private async send({ session_id: session, item, trigger_time: time, message }: WaitingPush): Promise<void> {
    const { clock, database } = this.parts;
    const [phone] = await database.run<Phone>(
      'SELECT subscription, is_silent FROM subscriptions WHERE session_id = ?',
      session,
    );
    if (!phone) return;
    const { content, state: _, ...pushed }: StoredPush = JSON.parse(message);
    // A push that an earlier version has left has its text already.
    const text = content && reminderPush(content, clock.instant);
    const end = content ? endOfReported(time, content) : time + day;
    const outcome = await this.bring(phone, { ...pushed, ...text }, end);
    if (outcome === null) return;
    if (outcome === 'gone') {
      // The phone may have another subscription by now.
      const over = [session, phone.subscription];
      await database.run('DELETE FROM subscriptions WHERE session_id = ? AND subscription = ?', ...over);
      return;
    }
    await database.run(
      `UPDATE pushes SET next_try = ?
       WHERE session_id = ? AND item = ? AND trigger_time = ? AND next_try IS NOT NULL`,
      typeof outcome === 'number' ? clock.instant + outcome : null,
      session,
      item,
      time,
    );
  }

  /** Sends a farewell, after which nothing follows. */
  private async sendLast({ endpoint, message, ends, ...phone }: FarewellRow): Promise<void> {
    const { clock, database } = this.parts;
    const outcome = await this.bring(phone, JSON.parse(message), ends);
    if (outcome === null) return;
    if (typeof outcome !== 'number') await database.run('DELETE FROM farewells WHERE endpoint = ?', endpoint);
    else {
      const next = clock.instant + outcome;
      await database.run('UPDATE farewells SET next_try = ? WHERE endpoint = ?', next, endpoint);
    }
  }

  /** Brings a message to a phone. Null when the service ends before that. */
  private async bring(phone: Phone, message: PushedItem, end: number): Promise<PushOutcome | 'over' | null> {
    const { clock, sender, print } = this.parts;
    const subscription: PushSubscription = JSON.parse(phone.subscription);
    const outcome = await this.turns.run(new URL(subscription.endpoint).host, async () => {
      if (this.isEnding) return null;
      // Without a network for hours, a phone still gets what is not over.
      const lifetime = Math.min(end - clock.instant, longestLifetime);
      if (lifetime <= 0) return 'over';
      const options = { lifetimeSeconds: Math.ceil(lifetime / 1000), topic: topicOf(message) };
      return sender.send(
        subscription,
        JSON.stringify({ ...message, is_silent: phone.is_silent === 1 }),
        options,
      );
    });
    if (outcome !== null) print(`A push was ${typeof outcome === 'number' ? 'put off' : outcome}`);
    return outcome;
  }
}

/** Names the item to the push service: a phone that was away gets only the newest push of a series. */
function topicOf({ client_id: id }: PushedItem): string {
  return createHash('sha256').update(id).digest('base64url').slice(0, 32);
}
