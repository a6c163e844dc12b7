import { readSettings } from '../accounts/user_settings.ts';
import type { Outgoing } from '../messages/outgoing.ts';
import type { Pushes } from '../push/pushes.ts';
import { minute, type ServiceClock } from '../service_clock.ts';
import type { Database, Sql } from '../storage/sql.ts';
import { codes } from '../sync/kinds.ts';
import { deviceOf, forgetPassed, longestDelay, states } from './reminder_list.ts';
import { reminderMail } from './reminder_text.ts';
import type { ReminderContent } from './reported_reminder.ts';

interface ReminderParts {
  readonly clock: ServiceClock;
  readonly database: Database;
  readonly outgoing: Pick<Outgoing, 'sendMail'>;
  readonly pushes: Pick<Pushes, 'add' | 'sendDue'>;
  readonly print: (line: string) => void;
}

/** An item at one of its times, whichever devices have reported it. */
interface Occasion {
  readonly user_id: number;
  readonly trigger_time: number;
  readonly client_id: string;
  readonly source: number | null;
}

interface Reminder {
  readonly device: string;
  readonly client_id: string;
  readonly kind: number;
  readonly seen: number;
  readonly done: number;
  readonly content: string;
  /** Of the row that it is about. */
  readonly is_delete: number | null;
  readonly update_time: number | null;
}

const atOnce = 5;
/** Of their changes none names what it concerns, so the device has to know them all. */
const wholeKinds: readonly number[] = [codes.course, codes.cycle];

/** Tells what is due: for each item and time one mail, and one push to each phone. */
export class DueReminders {
  private timer: NodeJS.Timeout | null = null;
  private running: Promise<void> | null = null;
  private restsUntil = 0;

  constructor(private readonly parts: ReminderParts) {}

  /** Also when it has started already. */
  start(): void {
    this.timer ??= setInterval(() => void this.sendDue(), 1000);
  }

  async stop(): Promise<void> {
    if (this.timer) clearInterval(this.timer);
    await this.running;
  }

  sendDue(): Promise<void> {
    this.running ??= this.send()
      .catch(error => this.parts.print(`Reminders: ${error instanceof Error ? error.name : 'failed'}`))
      .finally(() => {
        this.running = null;
      });
    return this.running;
  }

  private async send(): Promise<void> {
    const { clock, database, pushes } = this.parts;
    for (;;) {
      const due = await database.run<Occasion>(
        `SELECT DISTINCT user_id, trigger_time, source, CASE WHEN source IS NULL THEN client_id ELSE '' END AS client_id
         FROM reminders WHERE done IN (?, ?) AND trigger_time <= ? ORDER BY trigger_time LIMIT ${atOnce}`,
        states.waiting,
        this.canMail ? states.unmailed : states.waiting,
        clock.instant,
      );
      if (due.length === 0) break;
      await Promise.all(due.map(occasion => this.remind(occasion)));
      await forgetPassed(database, clock.instant);
    }
    await pushes.sendDue();
  }

  /** After a failure the mail server is left alone for a while. */
  private get canMail(): boolean {
    return this.parts.clock.instant >= this.restsUntil;
  }

  private async remind(occasion: Occasion): Promise<void> {
    const { clock, database, outgoing, pushes, print } = this.parts;
    // Noted before it leaves: whatever happens meanwhile, nobody gets it twice.
    const mail = await database.transaction(sql => this.take(sql, occasion));
    // A mail may take a while.
    await pushes.sendDue();
    if (!mail) return;
    try {
      await outgoing.sendMail(mail.address, reminderMail(mail.content, this.parts.clock.instant));
      print('A reminder was sent');
    } catch (error) {
      const { responseCode = 0 } = error as { readonly responseCode?: number };
      print(`A reminder was not sent: ${responseCode || 'no answer'}`);
      // This mailbox will never take it.
      if (responseCode >= 500) return;
      this.restsUntil = clock.instant + minute;
      await mark(database, occasion, states.unmailed);
    }
  }

  /** Lets phones hear of it, and gives what is to be mailed; null for nothing. */
  private async take(sql: Sql, occasion: Occasion) {
    // A change of nothing, so that what devices report and store at this moment comes before or after.
    const [user] = await sql.run<{ readonly email: string | null; readonly settings: string }>(
      'UPDATE users SET id = id WHERE id = ? RETURNING email, settings',
      occasion.user_id,
    );
    const reminders = await sql.run<Reminder>(
      `SELECT device, reminders.client_id, reminders.kind, seen, done, content, is_delete, update_time
       FROM reminders LEFT JOIN rows ON rows.user_id = reminders.user_id AND rows.id = source
       WHERE ${ofOccasion} ORDER BY seen DESC`,
      ...valuesOf(occasion),
    );
    const upToDate = await this.devicesUpToDate(sql, occasion.user_id, reminders[0]?.kind ?? 0);
    const valid = reminders.find(
      ({ device, is_delete, seen, update_time }) =>
        !is_delete && (update_time ?? 0) <= seen && upToDate(device),
    );
    const isTold = reminders.some(({ done }) => done === states.told);
    const isLate = occasion.trigger_time < this.parts.clock.instant - longestDelay;
    if (!valid || isTold || isLate) {
      await sql.run(
        `DELETE FROM reminders WHERE ${ofOccasion} AND done <> ${states.told}`,
        ...valuesOf(occasion),
      );
      return null;
    }
    const { user_id, trigger_time, source, client_id } = occasion;
    const content: ReminderContent = JSON.parse(valid.content);
    const name = valid.kind === codes.todo ? 'todo_id' : 'event_id';
    const item = { client_id: valid.client_id, [name]: content.payload };
    const message = { user_id, trigger_time, ...item };
    await this.parts.pushes.add(sql, String(source ?? client_id), message, content);
    const wantsMail = user?.email && readSettings(user.settings).email_notify === 1;
    const waitsForMail = wantsMail && !this.canMail;
    await mark(sql, occasion, waitsForMail ? states.unmailed : states.told);
    return wantsMail && !waitsForMail ? { address: user.email, content } : null;
  }

  private async devicesUpToDate(
    sql: Sql,
    userId: number,
    kind: number,
  ): Promise<(device: string) => boolean> {
    if (!wholeKinds.includes(kind)) return () => true;
    const [clock] = await sql.run<{ readonly clock: number }>(
      'SELECT clock FROM clocks WHERE user_id = ? AND kind = ?',
      userId,
      kind,
    );
    const sessions = await sql.run<{ readonly id: string; readonly device: string; readonly seen: string }>(
      'SELECT id, device, seen FROM sessions WHERE user_id = ?',
      userId,
    );
    const current = sessions.filter(({ seen }) => (JSON.parse(seen)[kind] ?? 0) >= (clock?.clock ?? 0));
    const devices = new Set(current.map(({ id, device }) => deviceOf({ id, device: JSON.parse(device) })));
    return device => devices.has(device);
  }
}

const ofOccasion = `reminders.user_id = ? AND trigger_time = ?
  AND (source = ? OR (source IS NULL AND reminders.client_id = ?))`;

function valuesOf({ user_id, trigger_time, source, client_id }: Occasion) {
  return [user_id, trigger_time, source, client_id];
}

async function mark(sql: Sql, occasion: Occasion, done: number): Promise<void> {
  await sql.run(`UPDATE reminders SET done = ${done} WHERE ${ofOccasion}`, ...valuesOf(occasion));
}
