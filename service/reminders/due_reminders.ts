import { sideBySide } from '../../src/base/async/side_by_side.ts';
import { readUserSettings } from '../accounts/user_settings.ts';
import { isFinal, type Outgoing, reasonOf } from '../messages/outgoing.ts';
import type { Pushes } from '../push/pushes.ts';
import type { ServiceClock } from '../service_clock.ts';
import type { Database, Sql } from '../storage/sql.ts';
import { codes } from '../sync/kinds.ts';
import { parseObject } from '../sync/push_item.ts';
import { deviceOf } from './devices_in_use.ts';
import { MailPace } from './mail_pace.ts';
import { forgetPassed, longestDelay, states } from './reminder_list.ts';
import { reminderMail } from './reminder_text.ts';
import { endOfReported, type ReminderContent } from './reported_reminder.ts';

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

interface Told {
  readonly device: string;
  readonly client_id: string;
  readonly trigger_time: number;
  readonly kind: number;
  readonly seen: number;
  readonly done: number;
}

interface ReminderRow extends Told {
  readonly content: string;
  /** These two belong to the row that the reminder is about. */
  readonly is_delete: number | null;
  readonly update_time: number | null;
}

interface Reminder extends Told {
  readonly content: ReminderContent;
  /** Whether it is due, and the device that has reported it knows the latest change. */
  readonly isValid: boolean;
}

/** How many are looked for at a time. */
const batch = 1000;
const toldAtOnce = 8;
const mailsAtOnce = 50;
/** Kinds whose changes do not name the reminders that they concern: a device has to know them all. */
const wholeKinds: readonly number[] = [codes.course, codes.cycle];

/** Tells what is due: for each item and time one push to each phone, and then one mail. */
export class DueReminders {
  private timer: NodeJS.Timeout | null = null;
  private isEnding = false;
  private failure = '';
  private readonly pace: MailPace;
  // Pushes of the next minute do not wait for the mails of this one.
  private readonly telling = new SharedRun(() => this.tellDue());
  private readonly mailing = new SharedRun(() => this.mailDue());

  constructor(private readonly parts: ReminderParts) {
    this.pace = new MailPace(parts.clock);
  }

  /** Looks each second for what is due. May be called again. */
  start(): void {
    this.timer ??= setInterval(() => void this.sendDue(), 1000);
  }

  /** Ends after the mails that are under way. All others leave with the next start. */
  async stop(): Promise<void> {
    this.isEnding = true;
    if (this.timer) clearInterval(this.timer);
    await Promise.allSettled([this.telling.current, this.mailing.current]);
  }

  async sendDue(): Promise<void> {
    try {
      await this.telling.run();
      await this.mailing.run();
      this.failure = '';
    } catch (error) {
      const { code, name } = error as NodeJS.ErrnoException;
      const failure = `Reminders wait: ${code ?? name}`;
      // Tried again each second, but told only once.
      if (failure !== this.failure) this.parts.print(failure);
      this.failure = failure;
    }
  }

  private async tellDue(): Promise<void> {
    const { clock, database, pushes } = this.parts;
    while (!this.isEnding) {
      const due = await this.findDue(states.waiting);
      await sideBySide(due, toldAtOnce, occasion => this.tellPhones(occasion));
      await pushes.sendDue();
      if (due.length === 0) return;
      await forgetPassed(database, clock.instant);
    }
  }

  private async mailDue(): Promise<void> {
    while (!this.isEnding && this.pace.isReady) {
      const due = await this.findDue(states.unmailed);
      const ready = due.filter(occasion => !this.pace.isPutOff(nameOf(occasion)));
      if (ready.length === 0) break;
      await sideBySide(ready, mailsAtOnce, occasion => this.pace.run(() => this.mail(occasion)));
    }
    this.pace.end();
  }

  private findDue(state: number): Promise<readonly Occasion[]> {
    return this.parts.database.run<Occasion>(
      `SELECT DISTINCT user_id, trigger_time, source, CASE WHEN source IS NULL THEN client_id ELSE '' END AS client_id
       FROM reminders WHERE done = ? AND trigger_time <= ? ORDER BY trigger_time LIMIT ${batch}`,
      state,
      this.parts.clock.instant,
    );
  }

  private async tellPhones(occasion: Occasion): Promise<void> {
    if (this.isEnding) return;
    await this.takeUp(occasion, async (sql, { client_id, kind, content }, email) => {
      const { user_id, trigger_time, source } = occasion;
      const item = { client_id, [kind === codes.todo ? 'todo_id' : 'event_id']: content.payload };
      const message = { user_id, trigger_time, ...item, reminder_id: content.reminderId };
      await this.parts.pushes.add(sql, String(source ?? occasion.client_id), message, content);
      await mark(sql, occasion, email === null ? states.told : states.unmailed);
    });
  }

  private async mail(occasion: Occasion): Promise<void> {
    const { database, outgoing, print } = this.parts;
    if (this.isEnding || !this.pace.isReady) return;
    // Noted before it leaves: whatever happens meanwhile, nobody gets it twice.
    const mail = await this.takeUp(occasion, async (sql, { content }, email) => {
      await mark(sql, occasion, states.told);
      return email === null ? null : { email, content };
    });
    if (!mail) return;
    try {
      await outgoing.sendMail(mail.email, reminderMail(mail.content, this.parts.clock.instant));
      this.pace.noteTaken();
      print('A reminder was sent');
    } catch (error) {
      print(`A reminder was not sent: ${reasonOf(error)}`);
      // This mailbox will never take it.
      if (isFinal(error)) return;
      this.pace.noteFailure(nameOf(occasion));
      await mark(database, occasion, states.unmailed);
    }
  }

  /**
   * Does `work` for an occasion that still counts, with the address of a user who wants mails. Any other is forgotten,
   * and gives null. What devices report and store meanwhile comes before or after.
   */
  private takeUp<T>(
    occasion: Occasion,
    work: (sql: Sql, reminder: Reminder, email: string | null) => Promise<T>,
  ): Promise<T | null> {
    return this.parts.database.transaction(async sql => {
      const [user] = await sql.run<{ readonly email: string | null; readonly settings: string }>(
        'SELECT email, settings FROM users WHERE id = ?',
        occasion.user_id,
      );
      const near = await this.findNear(sql, occasion);
      const reminder = near.find(one => one.isValid && !this.isOver(one));
      const told = near.filter(({ done }) => done === states.told);
      const isTold = told.some(
        ({ trigger_time, content }) =>
          trigger_time === occasion.trigger_time ||
          // A device that has kept the reminder to itself may report it once more, for the start.
          (content.reminderId && content.reminderId === reminder?.content.reminderId),
      );
      if (user && reminder && !isTold && !(await isHidden(sql, occasion.user_id, reminder.content))) {
        const wantsMail = readUserSettings(user.settings).email_notify === 1;
        return work(sql, reminder, wantsMail ? user.email : null);
      }
      await sql.run(
        `DELETE FROM reminders WHERE ${ofOccasion} AND done <> ${states.told}`,
        ...valuesOf(occasion),
      );
      return null;
    }, occasion.user_id);
  }

  private isOver({ trigger_time: time, content }: Reminder): boolean {
    return endOfReported(time, content) <= this.parts.clock.instant;
  }

  /** Reminders of the item that are due, the newest first, and what was told of it lately. */
  private async findNear(
    sql: Sql,
    { trigger_time: time, ...occasion }: Occasion,
  ): Promise<readonly Reminder[]> {
    const { user_id: userId, source, client_id: clientId } = occasion;
    const rows = await sql.run<ReminderRow>(
      `SELECT device, reminders.client_id, trigger_time, reminders.kind, seen, done, content, is_delete, update_time
       FROM reminders LEFT JOIN rows ON rows.user_id = reminders.user_id AND rows.id = source
       WHERE reminders.user_id = ? AND trigger_time BETWEEN ? AND ? AND (trigger_time = ? OR done = ${states.told})
       AND (source = ? OR (source IS NULL AND reminders.client_id = ?)) ORDER BY seen DESC`,
      ...[userId, time - longestDelay, time + longestDelay, time, source, clientId],
    );
    const upToDate = await this.devicesUpToDate(sql, userId, rows[0]?.kind ?? 0);
    return rows.map(({ content, is_delete, update_time, ...row }) => {
      const isDue = row.trigger_time === time && row.done !== states.told;
      const isValid = isDue && !is_delete && (update_time ?? 0) <= row.seen && upToDate(row.device);
      return { ...row, content: JSON.parse(content), isValid };
    });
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

/** Whoever asks while it runs waits for the same run. */
class SharedRun {
  current: Promise<void> | null = null;

  constructor(private readonly work: () => Promise<void>) {}

  run(): Promise<void> {
    this.current ??= this.work().finally(() => {
      this.current = null;
    });
    return this.current;
  }
}

/** Whether an item lies in a hidden calendar. Nobody hears of it any more, also where the app is closed. */
async function isHidden(sql: Sql, userId: number, { calendar }: ReminderContent): Promise<boolean> {
  if (!calendar) return false;
  const [row] = await sql.run<{ readonly data: string }>(
    `SELECT data FROM rows WHERE user_id = ? AND kind = ${codes.category} AND client_id = ? AND is_delete = 0`,
    userId,
    calendar,
  );
  const { disable } = parseObject(row?.data ?? '{}');
  return disable === true || disable === 1;
}

const ofOccasion = `reminders.user_id = ? AND trigger_time = ?
  AND (source = ? OR (source IS NULL AND reminders.client_id = ?))`;

function nameOf(occasion: Occasion): string {
  return valuesOf(occasion).join(' ');
}

function valuesOf({ user_id, trigger_time, source, client_id }: Occasion) {
  return [user_id, trigger_time, source, client_id];
}

async function mark(sql: Sql, occasion: Occasion, done: number): Promise<void> {
  await sql.run(`UPDATE reminders SET done = ${done} WHERE ${ofOccasion}`, ...valuesOf(occasion));
}
