/*
 * Keeps reminders in memory and tells them by the clock it is given. A plan comes in through
 * `replacePlan`; `ringDue` moves what is due into `told` and `history`, then sets one timer for
 * the next moment, which runs `ringDue` again. A restart hands this state to a new object with
 * another clock.
 */
import { ValueNotifier } from '../../src/base/change/change_notifier.ts';
import type { Cancel, Clock } from '../../src/base/time/clock.ts';
import { deviceTimeZone } from '../../src/base/time/device_zone.ts';
import {
  type PlannedReminder,
  type ReminderPlan,
  type Reminders,
  snoozeMilliseconds,
  type ToldReminder,
  type ToldState,
} from '../../src/platform/reminders.ts';

/** What is later than this was missed. */
const lateness = 60_000;

interface Telling {
  readonly reminder: PlannedReminder;
  readonly state: 'ringing' | 'missed';
  /** When it should have rung, and when the device told it. */
  readonly due: number;
  readonly at: number;
}

/** Rings by the clock of the test, and notes it. */
export class TestReminders implements Reminders {
  capacity = 440;
  readonly told = new ValueNotifier<readonly ToldReminder[]>([]);
  plan: ReminderPlan | null = null;
  /** What `replacePlan` fails with, as with a full disk. */
  failure: Error | null = null;
  /** Also from before a restart. */
  readonly history: Telling[];
  /**
   * Ids that were told or settled. The plan does not ring them again, even if a newer plan gives
   * them another time.
   */
  private readonly known: Set<string>;
  /**
   * From the id to the instant at which it rings again.
   */
  private readonly snoozed: Map<string, number>;
  private timer: Cancel = () => {};

  constructor(
    private readonly clock: Clock,
    before?: TestReminders,
  ) {
    // History, known ids and snoozes are the same objects as before, not copies. `told` is a new
    // notifier that takes over just the value, so listeners have to subscribe again.
    this.history = before?.history ?? [];
    this.known = before?.known ?? new Set();
    this.snoozed = before?.snoozed ?? new Map();
    this.plan = before?.plan ?? null;
    this.told.value = before?.told.value ?? [];
    // Comes last, as it needs the state above: it tells what fell due while the device was off.
    this.ringDue();
  }

  /** The device was off until now. */
  restarted(clock: Clock): TestReminders {
    // Otherwise the old object could still ring by its old clock and write into the collections
    // that both share.
    this.timer();
    return new TestReminders(clock, this);
  }

  async readPlan(): Promise<ReminderPlan | null> {
    return this.plan;
  }

  async replacePlan(plan: ReminderPlan): Promise<void> {
    if (this.failure) throw this.failure;
    // What is due under the old plan is told before that plan is replaced. A plan with the same or
    // a lower revision is then ignored.
    this.ringDue();
    if (this.plan && plan.revision <= this.plan.revision) return;
    this.plan = plan;
    this.ringDue();
  }

  async snooze(id: string): Promise<void> {
    // Counts from now, not from the time at which the reminder was due.
    this.snoozed.set(id, this.clock.instant + snoozeMilliseconds);
    this.setState(id, 'snoozed');
    this.ringDue();
  }

  async settle(ids: readonly string[]): Promise<void> {
    for (const id of ids) {
      // This also keeps a reminder from ringing that was settled before its time. The timer may
      // stay set: it then finds nothing to tell and waits for the next one.
      this.known.add(id);
      this.snoozed.delete(id);
    }
    this.told.value = this.told.value.filter(({ reminder }) => !ids.includes(reminder.id));
  }

  async abilities() {
    return { notices: true, alarms: true };
  }

  /** The user presses the notice on the desktop. */
  open(id: string): void {
    this.setState(id, 'opened');
  }

  /** Also for a test that has set the clock or the zone: no timer runs by that. */
  ringDue(): void {
    const now = this.clock.instant;
    for (const reminder of this.plan?.reminders ?? []) {
      const due = timeOf(reminder);
      if (due > now || this.known.has(reminder.id)) continue;
      this.known.add(reminder.id);
      // Exactly 60,000 ms late still rings; 60,001 ms is missed.
      const state = now - due > lateness ? 'missed' : 'ringing';
      this.history.push({ reminder, state, due, at: now });
      this.told.value = [...this.told.value, { reminder, state }];
    }
    for (const [id, due] of this.snoozed) {
      const told = this.told.value.find(({ reminder }) => reminder.id === id);
      if (!told || due > now) continue;
      // A snoozed reminder rings however late it is, and `due` is the end of the snooze. Deleting
      // from a map during its iteration is allowed.
      this.snoozed.delete(id);
      this.history.push({ reminder: told.reminder, state: 'ringing', due, at: now });
      this.setState(id, 'ringing');
    }
    this.wait(now);
  }

  private wait(now: number): void {
    this.timer();
    const planned = (this.plan?.reminders ?? []).filter(({ id }) => !this.known.has(id));
    // With nothing planned or snoozed, the minimum of no numbers is infinity, and no timer is set.
    const next = Math.min(...planned.map(timeOf), ...this.snoozed.values());
    if (next < Number.POSITIVE_INFINITY) this.timer = this.clock.after(next - now, () => this.ringDue());
  }

  private setState(id: string, state: ToldState): void {
    this.told.value = this.told.value.map(told => (told.reminder.id === id ? { ...told, state } : told));
  }
}

function timeOf({ time, reading }: PlannedReminder): number {
  // A reading is converted anew at each call, so a change of zone moves the moment. That is why
  // `ringDue` must be called after such a change.
  return reading === null ? time : deviceTimeZone().instantOfReading(reading);
}
