import type { ChangeEffects } from '../../app_state/effects.ts';
import type { PageNotices } from '../../app_state/page_notices.ts';
import { ServiceKey } from '../../app_state/services.ts';
import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import { Debouncer } from '../../base/async/debouncer.ts';
import { inTurns } from '../../base/async/in_turns.ts';
import { SerialQueue } from '../../base/async/serial_queue.ts';
import { withTimeLimit } from '../../base/async/time_limit.ts';
import { type Listenable, RevisionCounter, ValueNotifier } from '../../base/change/change_notifier.ts';
import type { Device } from '../../platform/device.ts';
import { PlannedDays, ringingsOf } from '../../platform/planned_days.ts';
import { pushNameOf } from '../../platform/pushed_reminder.ts';
import {
  ownCalendarMark,
  type PlannedReminder,
  type ReminderPlan,
  type ToldReminder,
} from '../../platform/reminders.ts';
import { SqlError } from '../../platform/sqlite.ts';
import type { ReminderSounds } from '../sounds/reminder_sounds.ts';
import { KnownReminders } from './known_reminders.ts';
import type { ReminderContent, ReminderSource, SourceReminder } from './reminder_source.ts';
import { selectEarliestUnique } from './select_earliest.ts';

export const notificationManagerKey = new ServiceKey<NotificationManager>('notificationManager');

const minuteMs = 60_000;
const dayMs = 24 * 60 * minuteMs;
/** A device may ring this long without a window that plans further. */
const horizon = 365 * dayMs;
/** A plan reaches to the end of such a part of time, or each day would change all series in it. */
const horizonStep = 30 * dayMs;
/** More than a device can keep in mind. */
const mostRingings = 100_000;
const chosenPerTurn = 2_000;
const retryDelay = 60_000;
const permissionLimit = 3_000;

interface NotificationNeeds {
  readonly device: Pick<Device, 'reminders' | 'clock' | 'windows' | 'abilities'>;
  readonly settings: Pick<
    AppSettings,
    'enableAppNotifications' | 'continuousReminders' | 'reminderMode' | 'settingsChanges' | 'saveAllSettings'
  >;
  readonly sounds: Pick<ReminderSounds, 'prepareReminderSound'>;
  readonly effects: Pick<ChangeEffects, 'writeFailed'>;
  /** The window may show notices where the device cannot. */
  readonly page?: Pick<PageNotices, 'permission'> | null;
  /** What may change all reminders at once: calendars, festivals, statutory days, the device's zone. */
  readonly otherChanges: readonly Listenable[];
}

/** A reminder as the device gets it, with its source. */
interface WrittenReminder {
  readonly time: number;
  readonly source: SourceReminder;
  readonly reminder: PlannedReminder;
  /** Names the item and the minute: of several reminders at the same minute one is enough. */
  readonly minute: string;
  /** The same for all days that ring alike. */
  readonly pattern: string;
}

interface WrittenReminders {
  readonly continuousReminders: boolean;
  readonly all: readonly WrittenReminder[];
}

/**
 * Sees to it that the device rings by what is stored and set now. Each plan is worked out as a whole and takes the place
 * of the last one in one step, so there is nothing to cancel and no moment without a plan.
 */
export class NotificationManager {
  /** What the device has told and what still holds: the item is neither gone, done nor moved, its calendar shown. */
  readonly sessions = new ValueNotifier<readonly ToldReminder[]>([]);
  /** Counts up when a plan has been worked out: `holds` may say something else then. */
  readonly planned = new RevisionCounter();
  /** All that is ahead, whether or not this device rings, as far as a plan reaches. Null until that is known. */
  upcoming: readonly SourceReminder[] | null = null;
  /** Whether a notice can come at all, as of the last look. */
  readonly systemNotificationsAllowed = new ValueNotifier(false);
  private readonly sources: KnownReminders<object>[] = [];
  private readonly plans = new SerialQueue();
  private next: Promise<void> | null = null;
  /** What the device rings by; null until that is known, and when it has none. */
  private held: ReminderPlan | null = null;
  /** The reminders of the newest plan, also while the device stores it. */
  private chosen: readonly PlannedReminder[] = [];
  private collectedAt = 0;
  private hasPlanned = false;
  private hasFailed = false;
  private isSilenced = false;
  /** Whether the next plan drops what was told of an account that has left: it is nobody's business any more. */
  private forgetsOthers = false;
  private readonly tryAgain: Debouncer;
  /** Reminders as the device gets them, by the lists of the sources. */
  private readonly written = new WeakMap<object, WrittenReminders>();

  constructor(private readonly needs: NotificationNeeds) {
    this.tryAgain = new Debouncer(needs.device.clock, retryDelay, () => this.planSoon());
  }

  addSource<Thing extends object>(source: ReminderSource<Thing>): void {
    this.sources.push(new KnownReminders(source));
  }

  /** Called once, when everything is loaded. */
  init(): void {
    const { device, settings, otherChanges } = this.needs;
    for (const other of otherChanges) other.listen(() => this.planAnew());
    settings.settingsChanges.listen(() => this.planSoon());
    device.reminders.told.listen(() => this.checkTold());
    this.watchClock();
    this.planSoon();
  }

  /** Called after a change of what reminds. */
  planSoon(): void {
    this.rebuildLocalReminders().catch(error => {
      console.error('[NotificationManager]', error);
      // Once is enough: it may take hours until the disk has room again.
      if (error instanceof SqlError && !this.hasFailed) {
        this.needs.effects.writeFailed('NotificationManager', error);
      }
      this.hasFailed = true;
      this.tryAgain.schedule();
    });
  }

  /** Resolves when the device holds a plan that was begun after this call. */
  rebuildLocalReminders(): Promise<void> {
    this.next ??= this.plans.run(() => {
      this.next = null;
      return this.plan();
    });
    return this.next;
  }

  /** While an account leaves this device, nothing rings: what is gone must not, whatever becomes of the app. */
  cancelAllLocalReminders(): Promise<void> {
    this.isSilenced = true;
    return this.rebuildLocalReminders();
  }

  /** Ends the silence that `cancelAllLocalReminders` has begun. */
  ringAgain(): void {
    if (!this.isSilenced) return;
    this.isSilenced = false;
    this.forgetsOthers = true;
    this.planSoon();
  }

  /** Resolves when no plan is under way any more. */
  finishPlan(): Promise<void> {
    return this.plans.run(() => {});
  }

  /** Resolves when the chosen sound and way to ring are stored and the device goes by them. */
  async requestReminderSettingsSave(): Promise<void> {
    await this.needs.settings.saveAllSettings();
    await this.rebuildLocalReminders();
  }

  /** Ends what rings, and all other reminders of the same thing at the same time. */
  async stopAllOf(stopped: PlannedReminder): Promise<void> {
    const { id } = stopped;
    const { reminders } = this.needs.device;
    const thing = id.slice(0, id.lastIndexOf('|') + 1);
    const known = [...this.chosen, ...reminders.told.value.map(told => told.reminder)];
    const owner = this.ownerId(stopped);
    const others = known.filter(other => other.id.startsWith(thing) && this.ownerId(other) === owner);
    await reminders.settle([id, ...others.map(other => other.id)]);
  }

  /** Whether there is still something to ring for: neither gone, done nor moved, its calendar shown. */
  holds(reminder: PlannedReminder): boolean {
    // It is from the user's own calendar, while examples are shown here: only that calendar knows.
    if (reminder.id.startsWith(ownCalendarMark)) return true;
    if (!this.needs.settings.enableAppNotifications) return false;
    return this.sources.every(source => !source.owns(reminder) || source.holds(reminder));
  }

  /** Whether things of this kind cannot be read: what they remind of is missing in `upcoming`. */
  lacks(kind: string): boolean {
    return this.sources.some(source => source.lacks(kind));
  }

  /** The id by which its item is found now. */
  ownerId(reminder: PlannedReminder): string {
    return this.contentNow(reminder).payload;
  }

  async refreshNotificationPermission(): Promise<void> {
    const { clock, reminders } = this.needs.device;
    if (this.needs.page?.permission === 'allowed') {
      this.systemNotificationsAllowed.value = true;
      return;
    }
    try {
      const { notices } = await withTimeLimit(clock, permissionLimit, reminders.abilities());
      this.systemNotificationsAllowed.value = notices;
    } catch (error) {
      console.error('检查通知权限异常:', error);
      this.systemNotificationsAllowed.value = false;
    }
  }

  private contentNow(reminder: PlannedReminder): ReminderContent {
    return this.sources.find(source => source.owns(reminder))?.contentNow(reminder) ?? reminder;
  }

  private planAnew(): void {
    for (const source of this.sources) source.forget();
    this.planSoon();
  }

  /** A plan reaches only so far, and one that was made by a clock that ran ahead leaves out the next hours. */
  private watchClock(): void {
    const { clock } = this.needs.device;
    const { today, instant } = clock;
    const until = horizonOf(instant);
    clock.after(minuteMs, () => {
      this.watchClock();
      // Birthdays say how old somebody is in this year.
      if (clock.today.year !== today.year || horizonOf(clock.instant) !== until) this.planAnew();
      else if (clock.instant < instant || !clock.today.isSameDay(today)) this.planSoon();
    });
  }

  private async plan(): Promise<void> {
    const { device, settings, sounds } = this.needs;
    const { reminders, windows } = device;
    if (windows.role !== 'owner') return;
    this.held ??= await reminders.readPlan();
    const { held } = this;
    if (this.isSilenced) {
      // The next account may come before the next plan.
      this.upcoming = null;
      if (held && held.reminders.length > 0) {
        await this.replace({ ...held, reminders: [], forgetsOthers: false });
      }
      return;
    }
    const all = await this.withoutTold(await this.collect(held?.reminders ?? []));
    const candidates = all.filter(({ source }) => !source.isHidden);
    const hidden = this.chooseHidden(all);
    const { upcoming, days } = await this.chooseEarliest(candidates);
    const isOn = settings.enableAppNotifications;
    const unanswered = isOn ? this.unanswered() : [];
    const plan = {
      reminders: isOn ? [...unanswered, ...days.join()].slice(0, reminders.capacity) : [],
      sound: await sounds.prepareReminderSound(),
      isAlarm: settings.continuousReminders && settings.reminderMode === 'alarm',
    };
    this.upcoming = upcoming.map(({ source }) => source);
    this.chosen = isOn ? [...unanswered, ...upcoming.map(({ reminder }) => reminder)] : [];
    this.hasPlanned = true;
    this.checkTold();
    this.planned.increment();
    if (!held || this.forgetsOthers || !isSamePlan(plan, held)) {
      await this.replace({
        revision: held?.revision ?? 0,
        ...plan,
        hidden: hidden.slice(0, reminders.capacity),
        forgetsOthers: this.forgetsOthers,
      });
      this.forgetsOthers = false;
      const counts = `candidates=${candidates.length} primary=${plan.reminders.length}`;
      console.info(`[ReminderSchedule] rolling rebuild ${counts}`);
    }
    this.hasFailed = false;
  }

  /** Gives the device a new plan, with the revision after that of the last one. */
  private async replace(plan: ReminderPlan): Promise<void> {
    const next = { ...plan, revision: plan.revision + 1 };
    // Of a call that fails nobody knows whether it took effect.
    this.held = null;
    await this.needs.device.reminders.replacePlan(next);
    this.held = next;
  }

  /** The reminders of all sources; from one that cannot be read what the device has already. */
  private async collect(held: ReminderPlan['reminders']): Promise<readonly WrittenReminder[]> {
    const now = this.needs.device.clock.instant;
    const until = horizonOf(now);
    // What is known leaves out all that had passed when it was worked out.
    if (now < this.collectedAt) for (const source of this.sources) source.forget();
    this.collectedAt = now;
    const all: WrittenReminder[] = [];
    for (const source of this.sources) {
      const things = await source.all({ now, until });
      const lists = things ?? [ringingsOf(held.filter(planned => source.owns(planned)))];
      await inTurns(lists, reminders => {
        for (const written of this.write(reminders)) if (written.time > now) all.push(written);
      });
    }
    return all;
  }

  /** Whatever has changed in a thing since it was told, it is not told again as it begins. */
  private async withoutTold(all: readonly WrittenReminder[]): Promise<readonly WrittenReminder[]> {
    const late = all.filter(({ source }) => source.isLate).map(({ reminder }) => reminder.id);
    if (late.length === 0) return all;
    const known = new Set(await this.needs.device.reminders.findKnown(late));
    return all.filter(({ source, reminder }) => !source.isLate || !known.has(reminder.id));
  }

  /** Reminders that may ring again, with the texts that they have by now and in the way that is set now. */
  private unanswered(): readonly PlannedReminder[] {
    return this.needs.device.reminders.told.value
      .filter(({ reminder, state }) => (state === 'ringing' || state === 'snoozed') && this.holds(reminder))
      .map(({ reminder }) => {
        const { title, body, begin = null, payload } = this.contentNow(reminder);
        const isContinuous = reminder.isContinuous && this.needs.settings.continuousReminders;
        return { ...reminder, title, body, begin, payload, isContinuous };
      });
  }

  private chooseHidden(all: readonly WrittenReminder[]): ReminderPlan['reminders'] {
    const hidden = all.filter(({ source }) => source.isHidden);
    const days = new PlannedDays();
    for (const { reminder, pattern } of hidden) days.add(reminder, pattern);
    return days.join();
  }

  private async chooseEarliest(candidates: readonly WrittenReminder[]) {
    const upcoming: WrittenReminder[] = [];
    const days = new PlannedDays();
    const ids = new Set<string>();
    await inTurns(
      selectEarliestUnique(candidates, ({ minute }) => minute, mostRingings),
      written => {
        // A day that was moved onto another one of its series is a second thing of one name.
        let { id } = written.reminder;
        while (ids.has(id)) id += '+';
        ids.add(id);
        const isSame = id === written.reminder.id;
        const reminder = isSame ? written.reminder : { ...written.reminder, id };
        upcoming.push(isSame ? written : { ...written, reminder });
        days.add(reminder, isSame ? written.pattern : undefined);
      },
      chosenPerTurn,
    );
    return { upcoming, days };
  }

  /**
   * The reminders of one thing as the device gets them. Sources work their texts out when asked for, and most are the
   * same as in the last plan.
   */
  private write(reminders: readonly SourceReminder[]): readonly WrittenReminder[] {
    const { continuousReminders } = this.needs.settings;
    const known = this.written.get(reminders);
    if (known?.continuousReminders === continuousReminders) return known.all;
    const days = new PlannedDays();
    const all = reminders.map(source => {
      const { id, time, reading, begin = null, title, body, payload, ruleSet } = source;
      const item = this.needs.device.abilities.ringsWhenClosed ? null : source.item;
      const isContinuous = source.isContinuous && continuousReminders;
      const reminder = {
        ...{ id, time, reading, begin, title, body, payload, isContinuous },
        ...(ruleSet !== undefined && { ruleSet }),
        ...(item && { pushName: pushNameOf(item.clientId, time) }),
      };
      const minute = `${payload}:${Math.floor(time / minuteMs)}`;
      return { time, source, reminder, minute, pattern: days.patternOf(reminder) };
    });
    this.written.set(reminders, { continuousReminders, all });
    return all;
  }

  /** Silences what has nothing to ring for any more. */
  private checkTold(): void {
    // Until everything is read, nobody knows what still holds.
    if (!this.hasPlanned) return;
    const { reminders } = this.needs.device;
    const told = reminders.told.value;
    // Whoever opens one says what has become of it.
    const over = told.filter(({ reminder, state }) => state !== 'opened' && !this.holds(reminder));
    this.sessions.value = over.length === 0 ? told : told.filter(entry => !over.includes(entry));
    if (over.length === 0) return;
    reminders
      .settle(over.map(({ reminder }) => reminder.id))
      .catch(error => console.error('[NotificationManager]', error));
  }
}

function horizonOf(now: number): number {
  return Math.ceil((now + horizon) / horizonStep) * horizonStep;
}

function isSamePlan(a: Omit<ReminderPlan, 'revision'>, b: ReminderPlan): boolean {
  return (
    a.sound === b.sound &&
    a.isAlarm === b.isAlarm &&
    a.reminders.length === b.reminders.length &&
    a.reminders.every((reminder, index) => isSameReminder(reminder, b.reminders[index]))
  );
}

function isSameReminder(a: PlannedReminder, b: PlannedReminder | undefined): boolean {
  return a === b || JSON.stringify(a) === JSON.stringify(b);
}
