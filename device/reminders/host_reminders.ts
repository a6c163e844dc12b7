import { SerialQueue } from '../../src/base/async/serial_queue.ts';
import { ValueNotifier } from '../../src/base/change/change_notifier.ts';
import type { Cancel, Clock } from '../../src/base/time/clock.ts';
import type { ZoneRules } from '../../src/base/time/zone_rules.ts';
import { missedNotice, reminderLines } from '../../src/calendar_core/time/reminder_lines.ts';
import { ringingsOf } from '../../src/platform/planned_days.ts';
import { isLongOver, lastCall, momentIn } from '../../src/platform/reminded_times.ts';
import {
  type PlannedReminder,
  type ReminderAbilities,
  type ReminderPlan,
  type Reminders,
  snoozeMilliseconds,
  type ToldReminder,
  type ToldState,
  type WindowRinging,
} from '../../src/platform/reminders.ts';
import { noNotes, type ReminderNotes, type ReminderStorage } from './reminder_notes.ts';

export type NoticeText = Pick<PlannedReminder, 'title' | 'body'>;

/**
 * Makes reminders heard, and tells what the user answers. Here the body of a reminder is all that stands below its
 * title.
 */
export interface Ringer {
  ring(reminder: PlannedReminder, plan: ReminderPlan, answers: RingAnswers): void;
  /** Shows a notice without a sound, until one of these reminders is silenced. */
  tellMissed(ids: readonly string[], notice: NoticeText): void;
  silence(id: string): void;
  /** Leaves to an open window what it can do by itself. */
  leaveToWindow(taken: WindowRinging): void;
  abilities(): Promise<ReminderAbilities>;
}

export interface RingAnswers {
  stop(): void;
  snooze(): void;
  open(): void;
}

export interface HostRemindersNeeds {
  readonly clock: Clock;
  readonly storage: ReminderStorage;
  readonly ringer: Ringer;
  /** The time zone to which the device is set now. */
  zone(): ZoneRules;
  /** Where something else tells reminders, too: gives those of `due` that it has told. Asked before they ring. */
  findToldElsewhere?(due: readonly PlannedReminder[]): Promise<readonly PlannedReminder[]>;
}

/** Milliseconds after which a reminder is late: the machine was off or asleep. */
const lateness = 60_000;
/** The longest timer: timers stand still while the machine sleeps, and the clock may be set. */
const longestWait = 15_000;
/**
 * How long it is remembered that a reminder was told. No new plan names one that was due before that. The present plan
 * may, where it lies far before its day.
 */
const knownFor = 100 * 24 * 60 * 60 * 1000;
const dayMs = 24 * 60 * 60 * 1000;
/** Clocks of two zones are hardly more than a day apart. */
const zoneDays = 2 * dayMs;

const noPlan: ReminderPlan = { revision: 0, reminders: [], sound: null, isAlarm: false };

/** Keeps the plan and rings, with or without a window. */
export class HostReminders implements Reminders {
  readonly capacity = 1000;
  readonly told = new ValueNotifier<readonly ToldReminder[]>([]);
  private notes: ReminderNotes = noNotes;
  private near: { plan: ReminderPlan | null; since: number; reminders: readonly PlannedReminder[] } = {
    ...{ plan: null, since: 0, reminders: [] },
  };
  private readonly writes = new SerialQueue();
  private cancelWait: Cancel = () => {};
  private isStopped = false;
  /** Whether nothing is written any more: another start may have the file by then. */
  private isClosed = false;

  constructor(private readonly needs: HostRemindersNeeds) {}

  static async start(needs: HostRemindersNeeds): Promise<HostReminders> {
    const reminders = new HostReminders(needs);
    await reminders.begin();
    return reminders;
  }

  /** Reads what was noted, and rings. Before that, no reminder is known. */
  async begin(): Promise<void> {
    const notes = await this.needs.storage.read();
    const now = this.needs.clock.instant;
    // An alarm that rang on when the last start ended was not heard. A notice is no news only because nobody pressed it.
    const told = notes.told
      .filter(({ reminder }) => !isLongOver(this.needs.zone(), reminder, now))
      .map(one =>
        one.state === 'ringing' && one.reminder.isContinuous && this.isTooLate(one.reminder)
          ? { ...one, state: 'missed' as const }
          : one,
      );
    this.remember({ ...notes, told });
    // An alarm goes on, the others ring once.
    for (const { reminder, state } of told) {
      if (state === 'ringing' && reminder.isContinuous) this.ring(reminder);
    }
    await this.ringDue();
  }

  /** Whether the next start, a moment from now, has something to ring for. */
  get hasPlan(): boolean {
    const ringsOn = ({ reminder, state }: ToldReminder) =>
      state === 'ringing' && reminder.isContinuous && !this.isTooLate(reminder);
    return this.next < Number.POSITIVE_INFINITY || this.notes.told.some(ringsOn);
  }

  async readPlan(): Promise<ReminderPlan | null> {
    return this.notes.plan;
  }

  async replacePlan(given: ReminderPlan): Promise<void> {
    const { hidden: _, forgetsOthers, ...plan } = given;
    await this.writes.run(async () => {
      if (this.isClosed) return;
      await this.ringDue();
      if (this.notes.plan && plan.revision <= this.notes.plan.revision) return;
      const forgotten = [...this.silencedOtherwise(given), ...(forgetsOthers ? this.notedBeside(given) : [])];
      await this.needs.storage.write({ ...this.notesWithout(forgotten), plan });
      this.remember({ ...this.notesWithout(forgotten), plan });
    });
    await this.ringDue();
  }

  async snooze(id: string): Promise<void> {
    this.needs.ringer.silence(id);
    // A reminder that was settled a moment ago has nothing to ring for any more.
    if (!this.notes.told.some(({ reminder }) => reminder.id === id)) return;
    const until = this.needs.clock.instant + snoozeMilliseconds;
    this.remember({
      ...this.notes,
      snoozedUntil: new Map(this.notes.snoozedUntil).set(id, until),
      told: this.withState(id, 'snoozed'),
    });
    this.wait();
    await this.save();
  }

  async settle(ids: readonly string[]): Promise<void> {
    for (const id of ids) this.needs.ringer.silence(id);
    await this.forget(ids);
  }

  async findKnown(ids: readonly string[]): Promise<readonly string[]> {
    await this.ringDue();
    return ids.filter(id => this.notes.knownSince.has(id));
  }

  private async forget(ids: readonly string[]): Promise<void> {
    const { instant } = this.needs.clock;
    const [knownSince, snoozedUntil] = [new Map(this.notes.knownSince), new Map(this.notes.snoozedUntil)];
    const unheard = new Map(this.notes.unheard);
    if (ids.some(id => !knownSince.has(id))) {
      for (const reminder of ringingsOf(this.notes.plan?.reminders ?? [])) {
        const { id, ruleSet = 0 } = reminder;
        if (ids.includes(id) && !knownSince.has(id))
          unheard.set(id, { time: this.timeOf(reminder), ruleSet });
      }
    }
    for (const id of ids) {
      if (!knownSince.has(id)) knownSince.set(id, instant);
      snoozedUntil.delete(id);
    }
    const told = this.notes.told.filter(({ reminder }) => !ids.includes(reminder.id));
    this.remember({ ...this.notes, knownSince, unheard, snoozedUntil, told });
    await this.save();
  }

  private notedBeside({ reminders, hidden = [] }: ReminderPlan): readonly string[] {
    const planned = new Set(ringingsOf([...reminders, ...hidden]).map(({ id }) => id));
    const { knownSince, told } = this.notes;
    const noted = [...knownSince.keys(), ...told.map(({ reminder }) => reminder.id)];
    return noted.filter(id => !planned.has(id));
  }

  /**
   * Reminders that were silenced before their time, of things that remind at other times by now. Without a plan, nobody
   * has changed them.
   */
  private silencedOtherwise({ reminders, hidden = [] }: ReminderPlan): readonly string[] {
    const now = this.needs.clock.instant;
    const ahead = [...this.notes.unheard].filter(([, { time }]) => time > now);
    if (ahead.length === 0 || reminders.length === 0) return [];
    const latest = Math.max(...ahead.map(([, { time }]) => time)) + zoneDays;
    const planned = ringingsOf([...reminders, ...hidden], time => time <= latest);
    const ruleSets = new Map(planned.map(({ id, ruleSet = 0 }) => [id, ruleSet]));
    return ahead.flatMap(([id, { ruleSet }]) => (ruleSets.get(id) === ruleSet ? [] : id));
  }

  /** The notes as if these reminders had never been told. */
  private notesWithout(ids: readonly string[]): ReminderNotes {
    if (ids.length === 0) return this.notes;
    const without = <T>(notes: ReadonlyMap<string, T>) =>
      new Map([...notes].filter(([id]) => !ids.includes(id)));
    const { knownSince, unheard, snoozedUntil, told } = this.notes;
    return {
      ...this.notes,
      knownSince: without(knownSince),
      unheard: without(unheard),
      snoozedUntil: without(snoozedUntil),
      told: told.filter(({ reminder }) => !ids.includes(reminder.id)),
    };
  }

  async takeRinging(taken: WindowRinging): Promise<void> {
    this.needs.ringer.leaveToWindow(taken);
  }

  abilities(): Promise<ReminderAbilities> {
    return this.needs.ringer.abilities();
  }

  async stop(): Promise<void> {
    this.isStopped = true;
    this.cancelWait();
    for (const { reminder } of this.notes.told) this.needs.ringer.silence(reminder.id);
    await this.writes.run(() => {
      this.isClosed = true;
    });
  }

  /**
   * Reminders of the plan of which there is something to tell, up to the next days. With the rest, each look would take
   * long.
   */
  private get current(): readonly PlannedReminder[] {
    const { plan } = this.notes;
    const now = this.needs.clock.instant;
    const zone = this.needs.zone();
    const isOld = plan !== this.near.plan || now < this.near.since || now > this.near.since + dayMs;
    if (isOld) {
      const reminders = ringingsOf(plan?.reminders ?? [], (time, { time: first, begin }) => {
        const lead = begin ? begin.time - first : 0;
        return time <= now + zoneDays + dayMs && time + Math.max(lead, 0) + knownFor > now;
      });
      this.near = { plan, since: now, reminders };
    }
    return this.near.reminders.filter(reminder => !isLongOver(zone, reminder, now));
  }

  private get waiting(): readonly PlannedReminder[] {
    return this.current.filter(({ id }) => !this.notes.knownSince.has(id));
  }

  /** When something rings next; without an end where nothing will. */
  private get next(): number {
    const now = this.needs.clock.instant;
    const isFar = (this.notes.plan?.reminders ?? []).some(
      ({ time, days }) => time + (days?.at(-1) ?? 0) * dayMs > now + zoneDays,
    );
    return Math.min(
      isFar ? now + zoneDays : Number.POSITIVE_INFINITY,
      ...this.waiting.map(reminder => this.timeOf(reminder)),
      ...this.notes.told.flatMap(({ reminder }) => this.notes.snoozedUntil.get(reminder.id) ?? []),
    );
  }

  private async ringDue(): Promise<void> {
    const now = this.needs.clock.instant;
    this.takeBackEarly(now);
    if (this.needs.findToldElsewhere) await this.forgetToldElsewhere(now);
    this.ringAt(now);
  }

  /** Forgets what was told too early: the clock ran ahead, and what it took for missed is still to come. */
  private takeBackEarly(now: number): void {
    const early = [...this.notes.unheard].flatMap(([id, { time }]) =>
      time > now && (this.notes.knownSince.get(id) ?? 0) > now + lateness ? id : [],
    );
    if (early.length === 0) return;
    for (const id of early) this.needs.ringer.silence(id);
    this.remember(this.notesWithout(early));
    this.guard(this.save());
  }

  private async forgetToldElsewhere(now: number): Promise<void> {
    const due = this.waiting.filter(reminder => this.timeOf(reminder) <= now);
    if (due.length === 0) return;
    try {
      const told = await this.needs.findToldElsewhere?.(due);
      if (told?.length) this.guard(this.forget(told.map(({ id }) => id)));
    } catch (error) {
      // Told twice is better than never.
      console.error('[HostReminders]', error);
    }
  }

  private ringAt(now: number): void {
    const due = this.waiting
      .filter(reminder => this.timeOf(reminder) <= now)
      .sort((a, b) => this.timeOf(a) - this.timeOf(b));
    const toldNow = (reminder: PlannedReminder): ToldReminder => ({
      reminder,
      state: this.isTooLate(reminder) ? 'missed' : 'ringing',
      since: now,
    });
    const again = new Map<ToldReminder, ToldReminder>();
    for (const one of this.notes.told) {
      const { id } = one.reminder;
      const until = this.notes.snoozedUntil.get(id);
      // No reminder is put off further ahead, unless somebody has set the clock back.
      if (until === undefined || (until > now && until <= now + snoozeMilliseconds)) continue;
      const time = Math.min(until, now);
      // The plan knows what the item is called by now. The reminder has another time, also for those who show it.
      const newest = this.current.find(planned => planned.id === id) ?? one.reminder;
      again.set(one, toldNow({ ...newest, time, reading: null }));
    }
    if (due.length + again.size > 0) {
      const current = new Set(this.current.map(({ id }) => id));
      const isKnown = ([id, time]: [string, number]) => current.has(id) || now - time < knownFor;
      const knownSince = new Map([...this.notes.knownSince].filter(isKnown));
      const unheard = new Map([...this.notes.unheard].filter(([id]) => knownSince.has(id)));
      const snoozedUntil = new Map(this.notes.snoozedUntil);
      for (const reminder of due) {
        const { id, ruleSet = 0 } = reminder;
        const time = this.timeOf(reminder);
        knownSince.set(id, now);
        if (now - time > lateness) unheard.set(id, { time, ruleSet });
      }
      for (const { reminder } of again.keys()) snoozedUntil.delete(reminder.id);
      const added = due.map(toldNow);
      const zone = this.needs.zone();
      const told = [...this.notes.told.map(one => again.get(one) ?? one), ...added].filter(
        ({ reminder }) => !isLongOver(zone, reminder, now),
      );
      this.remember({ ...this.notes, knownSince, unheard, snoozedUntil, told });
      // Reminders ring all the same where that cannot be stored.
      this.guard(this.save());
      const news = [...again.values(), ...added];
      for (const { reminder, state } of news) if (state === 'ringing') this.ring(reminder);
      const missed = news.flatMap(({ reminder, state }) => (state === 'missed' ? reminder : []));
      const ids = missed.map(({ id }) => id);
      const { plan } = this.notes;
      if (missed.length > 0) this.needs.ringer.tellMissed(ids, missedNotice(missed, plan, now, zone));
    }
    this.wait();
  }

  private ring(reminder: PlannedReminder): void {
    const { plan } = this.notes;
    const { id } = reminder;
    const answers: RingAnswers = {
      stop: () => this.guard(this.settle([id])),
      snooze: () => this.guard(this.snooze(id)),
      open: () => {
        // An alarm waits in the window, to be stopped or put off.
        if (reminder.isContinuous) return;
        this.needs.ringer.silence(id);
        this.remember({ ...this.notes, told: this.withState(id, 'opened') });
        this.guard(this.save());
      },
    };
    try {
      this.needs.ringer.ring(this.withText(reminder), plan ?? noPlan, answers);
    } catch (error) {
      // Neither the other reminders nor the app may end with this failure.
      console.error('[HostReminders]', error);
    }
  }

  private wait(): void {
    this.cancelWait();
    if (this.isStopped) return;
    const now = this.needs.clock.instant;
    const { next } = this;
    if (next === Number.POSITIVE_INFINITY) return;
    this.cancelWait = this.needs.clock.after(Math.min(Math.max(next - now, 0), longestWait), () =>
      this.guard(this.ringDue()),
    );
  }

  private timeOf(reminder: PlannedReminder): number {
    return momentIn(this.needs.zone(), reminder).instant;
  }

  /** Whether it is too late to ring, as what the reminder is about has begun. */
  private isTooLate(reminder: PlannedReminder): boolean {
    const now = this.needs.clock.instant;
    return now - this.timeOf(reminder) > lateness && now >= lastCall(this.needs.zone(), reminder);
  }

  private withText(reminder: PlannedReminder): PlannedReminder {
    const lines = reminderLines(reminder, this.needs.clock.instant, this.needs.zone());
    return { ...reminder, body: lines.join('\n') };
  }

  private withState(id: string, state: ToldState): readonly ToldReminder[] {
    return this.notes.told.map(one => (one.reminder.id === id ? { ...one, state } : one));
  }

  private remember(notes: ReminderNotes): void {
    this.notes = notes;
    if (this.told.value !== notes.told) this.told.value = notes.told;
  }

  /** For work that nobody waits for. */
  private guard(work: Promise<void>): void {
    work.catch(error => console.error('[HostReminders]', error));
  }

  private save(): Promise<void> {
    return this.writes.run(async () => {
      if (!this.isClosed) await this.needs.storage.write(this.notes);
    });
  }
}
