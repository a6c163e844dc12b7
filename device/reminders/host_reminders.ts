import { SerialQueue } from '../../src/base/async/serial_queue.ts';
import { ValueNotifier } from '../../src/base/change/change_notifier.ts';
import type { Cancel, Clock } from '../../src/base/time/clock.ts';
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

/** What makes itself heard, and what it answers. */
export interface Ringer {
  ring(reminder: PlannedReminder, plan: ReminderPlan, answers: RingAnswers): void;
  silence(id: string): void;
  /** As long as a window is open. */
  leaveToWindow(taken: WindowRinging): void;
  abilities(): Promise<ReminderAbilities>;
}

export interface RingAnswers {
  /** It has been shown and asks for nothing more. What sounds may end by itself. */
  seen(): void;
  stop(): void;
  snooze(): void;
  open(): void;
}

export interface HostRemindersNeeds {
  readonly clock: Clock;
  readonly storage: ReminderStorage;
  readonly ringer: Ringer;
  /** When the device's clock shows this reading, which is written as if it were UTC. */
  instantOf(reading: number): number;
  /** Where something else tells reminders, too: asked before these ring, it gives those that it has told. */
  findToldElsewhere?(due: readonly PlannedReminder[]): Promise<readonly PlannedReminder[]>;
}

/** What comes later than this was missed: the machine was off or asleep. */
const lateness = 60_000;
/** Timers stand still while the machine sleeps, and the clock may be set. */
const longestWait = 15_000;
/** No new plan names a reminder that was due so long ago. The one that is held may: nobody has opened a window since. */
const knownFor = 100 * 24 * 60 * 60 * 1000;

const noPlan: ReminderPlan = { revision: 0, reminders: [], sound: null, isAlarm: false };

/** Keeps the plan and rings, with or without a window. */
export class HostReminders implements Reminders {
  readonly capacity = 440;
  readonly told = new ValueNotifier<readonly ToldReminder[]>([]);
  private notes: ReminderNotes = noNotes;
  private readonly writes = new SerialQueue();
  private cancelWait: Cancel = () => {};
  private isStopped = false;
  /** Another start may have the file by then. */
  private isClosed = false;

  constructor(private readonly needs: HostRemindersNeeds) {}

  static async start(needs: HostRemindersNeeds): Promise<HostReminders> {
    const reminders = new HostReminders(needs);
    await reminders.begin();
    return reminders;
  }

  /** Before that it knows of nothing. */
  async begin(): Promise<void> {
    const notes = await this.needs.storage.read();
    // What rang when the last start ended, nobody has heard since, unless that was a moment ago.
    const told = notes.told.map(one =>
      one.state === 'ringing' && this.isLate(one.reminder) ? { ...one, state: 'missed' as const } : one,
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
      state === 'ringing' && reminder.isContinuous && !this.isLate(reminder);
    return this.notes.snoozedUntil.size > 0 || this.waiting.length > 0 || this.notes.told.some(ringsOn);
  }

  async readPlan(): Promise<ReminderPlan | null> {
    return this.notes.plan;
  }

  async replacePlan(plan: ReminderPlan): Promise<void> {
    await this.writes.run(async () => {
      if (this.isClosed) return;
      await this.ringDue();
      if (this.notes.plan && plan.revision <= this.notes.plan.revision) return;
      await this.needs.storage.write({ ...this.notes, plan });
      this.remember({ ...this.notes, plan });
    });
    await this.ringDue();
  }

  async snooze(id: string): Promise<void> {
    this.needs.ringer.silence(id);
    // Settled a moment ago, it has nothing to ring for any more.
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

  private async forget(ids: readonly string[]): Promise<void> {
    const { instant } = this.needs.clock;
    const [knownSince, snoozedUntil] = [new Map(this.notes.knownSince), new Map(this.notes.snoozedUntil)];
    for (const id of ids) {
      if (!knownSince.has(id)) knownSince.set(id, instant);
      snoozedUntil.delete(id);
    }
    const told = this.notes.told.filter(({ reminder }) => !ids.includes(reminder.id));
    this.remember({ ...this.notes, knownSince, snoozedUntil, told });
    await this.save();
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

  /** Those of the plan that have not been told. */
  private get waiting(): readonly PlannedReminder[] {
    return (this.notes.plan?.reminders ?? []).filter(({ id }) => !this.notes.knownSince.has(id));
  }

  private async ringDue(): Promise<void> {
    const now = this.needs.clock.instant;
    if (this.needs.findToldElsewhere) await this.forgetToldElsewhere(now);
    this.ringAt(now);
  }

  private async forgetToldElsewhere(now: number): Promise<void> {
    const due = this.waiting.filter(reminder => this.timeOf(reminder) <= now);
    if (due.length === 0) return;
    try {
      const told = await this.needs.findToldElsewhere?.(due);
      if (told?.length) this.guard(this.forget(told.map(({ id }) => id)));
    } catch (error) {
      // Twice is better than never.
      console.error('[HostReminders]', error);
    }
  }

  private ringAt(now: number): void {
    const due = this.waiting.filter(reminder => this.timeOf(reminder) <= now);
    const toldAt = (reminder: PlannedReminder, time: number): ToldReminder => {
      const isMissed = now - time > lateness;
      return { reminder, state: isMissed ? 'missed' : 'ringing' };
    };
    const again = new Map<ToldReminder, ToldReminder>();
    for (const one of this.notes.told) {
      const { id } = one.reminder;
      const until = this.notes.snoozedUntil.get(id);
      // None lies further ahead, unless somebody has set the clock back.
      if (until === undefined || (until > now && until <= now + snoozeMilliseconds)) continue;
      const time = Math.min(until, now);
      // The plan knows what it is called by now; it has another time, also for those who show it.
      const newest = this.notes.plan?.reminders.find(planned => planned.id === id) ?? one.reminder;
      again.set(one, toldAt({ ...newest, time, reading: null }, time));
    }
    if (due.length + again.size > 0) {
      const planned = new Set(this.notes.plan?.reminders.map(({ id }) => id));
      const isKnown = ([id, time]: [string, number]) => planned.has(id) || now - time < knownFor;
      const knownSince = new Map([...this.notes.knownSince].filter(isKnown));
      const snoozedUntil = new Map(this.notes.snoozedUntil);
      for (const { id } of due) knownSince.set(id, now);
      for (const { reminder } of again.keys()) snoozedUntil.delete(reminder.id);
      const added = due.map(reminder => toldAt(reminder, this.timeOf(reminder)));
      const told = [...this.notes.told.map(one => again.get(one) ?? one), ...added];
      this.remember({ ...this.notes, knownSince, snoozedUntil, told });
      // It rings all the same where that cannot be stored.
      this.guard(this.save());
      for (const { reminder, state } of [...again.values(), ...added])
        if (state === 'ringing') this.ring(reminder);
    }
    this.wait();
  }

  private ring(reminder: PlannedReminder): void {
    const { plan } = this.notes;
    const { id } = reminder;
    const answers: RingAnswers = {
      seen: () => this.guard(this.forget([id])),
      stop: () => this.guard(this.settle([id])),
      snooze: () => this.guard(this.snooze(id)),
      open: () => {
        this.needs.ringer.silence(id);
        this.remember({ ...this.notes, told: this.withState(id, 'opened') });
        this.guard(this.save());
      },
    };
    try {
      this.needs.ringer.ring(reminder, plan ?? noPlan, answers);
    } catch (error) {
      // Neither the others nor the app may end with it.
      console.error('[HostReminders]', error);
    }
  }

  private wait(): void {
    this.cancelWait();
    if (this.isStopped) return;
    const now = this.needs.clock.instant;
    const next = Math.min(
      ...this.waiting.map(reminder => this.timeOf(reminder)),
      ...this.notes.snoozedUntil.values(),
    );
    if (next === Number.POSITIVE_INFINITY) return;
    this.cancelWait = this.needs.clock.after(Math.min(Math.max(next - now, 0), longestWait), () =>
      this.guard(this.ringDue()),
    );
  }

  private timeOf({ time, reading }: PlannedReminder): number {
    return reading === null ? time : this.needs.instantOf(reading);
  }

  private isLate(reminder: PlannedReminder): boolean {
    return this.needs.clock.instant - this.timeOf(reminder) > lateness;
  }

  private withState(id: string, state: ToldState): readonly ToldReminder[] {
    return this.notes.told.map(one => (one.reminder.id === id ? { ...one, state } : one));
  }

  private remember(notes: ReminderNotes): void {
    this.notes = notes;
    if (this.told.value !== notes.told) this.told.value = notes.told;
  }

  /** Nobody waits for it. */
  private guard(work: Promise<void>): void {
    work.catch(error => console.error('[HostReminders]', error));
  }

  private save(): Promise<void> {
    return this.writes.run(async () => {
      if (!this.isClosed) await this.needs.storage.write(this.notes);
    });
  }
}
