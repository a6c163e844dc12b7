import type { DataStore } from '../../app_state/data_store.ts';
import type { ChangeEffects, TakeBack } from '../../app_state/effects.ts';
import { ServiceKey } from '../../app_state/services.ts';
import { RevisionCounter } from '../../base/change/change_notifier.ts';
import type { Changes } from '../../base/record/record_fields.ts';
import type { Clock } from '../../base/time/clock.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { Sight } from '../../cloud/pull/seen_eras.ts';
import type { Databases } from '../../platform/sqlite.ts';
import { RefusedChangeError } from '../../storage/refused_change_error.ts';
import { StoreQueue } from '../../storage/store_queue.ts';
import type { CycleData } from '../rules/cycle_data.ts';
import { CycleDayRecord, type CycleFeelings } from '../rules/cycle_day_record.ts';
import type { CycleRecord } from '../rules/cycle_entity.ts';
import { type CycleEstimate, estimateCycle } from '../rules/cycle_estimate.ts';
import { CyclePeriod } from '../rules/cycle_period.ts';
import { CycleReminderState } from '../rules/cycle_reminder_state.ts';
import { CycleSettings } from '../rules/cycle_settings.ts';
import type { CycleDayAnswerPlan } from '../rules/day_answer.ts';
import { daysAfterDeletion, validatePeriodDates } from '../rules/period_changes.ts';
import {
  currentReminders,
  privateReminderId,
  reminderPlanKey,
  withReminderPlan,
  withReminderRule,
} from '../rules/reminder_plan.ts';
import { CycleDatabase, guestAccount } from './cycle_database.ts';
import type { CycleEntityRow } from './cycle_entity_row.ts';
import { CycleRecords } from './cycle_records.ts';
import { guestRowsToMove } from './guest_rows.ts';

type UsualCycle = Pick<CycleSettings, 'cycleLength' | 'periodLength' | 'predictionPaused'>;
type ReminderChoices = Pick<CycleReminderState, 'show' | (typeof ruleFields)[number]>;

const ruleFields = ['reminders', 'lead', 'reminderMinutes'] as const;

interface OtherChanges {
  readonly deletedPeriod?: CyclePeriod | null;
  readonly reminders?: CycleReminderState;
}

/** How many records have moved and how many have stayed. The usual cycle is not counted. */
interface MergeOutcome {
  readonly merged: number;
  readonly kept: number;
}

interface CycleNeeds {
  readonly databases: Databases;
  readonly clock: Clock;
  readonly effects: Pick<ChangeEffects, 'saving' | 'writeFailed'>;
}

/** Periods, how the days felt, and what is expected next. */
export class CycleManager implements DataStore, CycleData {
  // These names say nothing, since others may read logs and notices.
  readonly label = 'PersonalRecords';
  readonly contents = { 'cycle.db': '个人记录', personal_records: '个人记录', personal_options: '设置' };
  /**
   * Counts up with each change. The change is still in the queue then: whoever listens must not wait for another one.
   */
  readonly revision = new RevisionCounter();
  /** Whose records these are: the id of whoever is signed in, or `guest`. */
  accountKey = guestAccount;
  private loadedAccount: string | null = null;
  private guests: readonly CycleEntityRow[] = [];
  private records = new CycleRecords();
  private reminders = new CycleReminderState();
  private known: { readonly day: number; readonly estimate: CycleEstimate } | null = null;
  private readonly clock: Clock;
  private readonly database: CycleDatabase;
  private readonly queue: StoreQueue;

  constructor({ databases, clock, effects }: CycleNeeds) {
    this.clock = clock;
    this.database = new CycleDatabase(databases);
    this.queue = new StoreQueue(this.label, () => this.read(), effects);
  }

  get isLoaded(): boolean {
    return this.loadedAccount === this.accountKey;
  }

  get today(): DateTime {
    return this.clock.today;
  }

  get periods(): readonly CyclePeriod[] {
    return this.records.periods;
  }

  get dayRecords(): readonly CycleDayRecord[] {
    return this.records.dayRecords;
  }

  dayRecordOn(day: DateTime): CycleDayRecord | null {
    return this.records.dayRecordOn(day);
  }

  get currentSettings(): CycleSettings {
    return this.records.settings;
  }

  /** What is expected, as of today. */
  get estimate(): CycleEstimate {
    const { today } = this;
    if (this.known?.day !== today.epochDay) {
      const estimate = estimateCycle(this.periods, this.currentSettings, today);
      this.known = { day: today.epochDay, estimate };
    }
    return this.known.estimate;
  }

  /** What this device shows, and the choices for the reminder that count now. */
  get reminderSettings(): CycleReminderState {
    return currentReminders(this.reminders, this.currentSettings);
  }

  get reminderPlanKey(): string {
    return reminderPlanKey(this.estimate, this.reminderSettings, this.currentSettings);
  }

  /** The one reminder there is. Null also when the day it belongs to is not expected any more. */
  get privateReminder(): { readonly id: string; readonly time: number } | null {
    const { reminderPlan, reminderScheduledAt: time } = this.reminders;
    const id = privateReminderId(this.reminders);
    return id && time !== null && reminderPlan === this.reminderPlanKey ? { id, time } : null;
  }

  /** What was recorded before somebody signed in, and could move to the account. */
  get pendingGuestRecords(): readonly (CyclePeriod | CycleDayRecord)[] {
    return this.guests.flatMap(({ record }) => (record instanceof CycleSettings ? [] : (record ?? [])));
  }

  /** Records that the cloud does not have as they are. */
  get unsentRows(): readonly CycleEntityRow[] {
    return this.records.unsent;
  }

  /** How much of what the cloud has is here. */
  get seen(): Sight {
    return this.reminders;
  }

  /** Records that the cloud has, or had. */
  get rowsOfCloud(): readonly CycleEntityRow[] {
    return this.records.all.filter(({ remoteId }) => remoteId > 0);
  }

  load(): Promise<void> {
    return this.queue.load();
  }

  /**
   * Shows the records of another account; null when nobody is signed in any more. What was here is out of sight at
   * once.
   */
  openAccount(userId: number | null): void {
    const accountKey = userId === null ? guestAccount : `${userId}`;
    if (accountKey === this.accountKey) return;
    this.accountKey = accountKey;
    // This comes first: whoever hears of the change waits for these records.
    const loaded = this.load();
    this.guests = [];
    this.show(new CycleRecords(), new CycleReminderState());
    loaded.then(() => this.scheduleReminderRebuild()).catch(error => console.error(`[${this.label}]`, error));
  }

  /** Waits for the records, and reads them once more where that has failed. */
  whenLoaded(): Promise<void> {
    return this.queue.whenLoaded();
  }

  finishWrites(): Promise<void> {
    return this.queue.finishWrites();
  }

  /** Stores a new period, or one that replaces the period with its uuid. */
  savePeriod(period: CyclePeriod): Promise<void> {
    return this.run(() => this.save([period]));
  }

  /** Deletes a period with what is noted of its days. */
  deletePeriod(uuid: string): Promise<void> {
    return this.run(async () => {
      const period = this.periods.find(stored => stored.uuid === uuid);
      if (period) await this.save(daysAfterDeletion(period, this), { deletedPeriod: period });
    });
  }

  /** Stores how a day felt. What the editor does not ask for stays. */
  saveDayRecord(day: DateTime, feelings: Partial<CycleFeelings>): Promise<void> {
    return this.run(async () => {
      if (day.daysSince(this.today) > 0) throw new RefusedChangeError('每日感受只能记录已经发生的日期');
      await this.save([this.dayOf(day).withFeelings(feelings)]);
    });
  }

  /** Deletes what is noted of a day, but keeps the answer whether the period was on it. */
  clearDayRecord(day: DateTime): Promise<void> {
    return this.run(() => this.save([this.dayOf(day).cleared()]));
  }

  /** Stores an answer once the user has confirmed what it changes. The result takes it back. */
  applyDayAnswer(plan: CycleDayAnswerPlan): Promise<TakeBack> {
    return this.run(async () => {
      const { cycleAnswerFingerprint, daysAfterAnswer } = await import('../rules/day_answer.ts');
      if (plan.fingerprint !== cycleAnswerFingerprint(this)) {
        throw new RefusedChangeError('记录已更新，请重新选择当天状态');
      }
      if (plan.date.daysSince(this.today) > 0) throw new RefusedChangeError('请选择已经发生的日期');
      const { newPeriod, oldPeriod } = plan;
      const days = daysAfterAnswer(plan, this);
      const { records: before, accountKey } = this;
      await this.save(newPeriod ? [newPeriod, ...days] : days, {
        deletedPeriod: newPeriod ? null : oldPeriod,
      });
      const { records: after } = this;
      return () =>
        this.run(async () => {
          if (accountKey !== this.accountKey) throw new RefusedChangeError('账号已切换，请重新打开');
          const rows = after.rowsBack(before, this.records, this.clock.instant);
          for (const { record } of rows) if (record instanceof CyclePeriod) validatePeriodDates(record, this);
          await this.write(rows, this.reminders);
        });
    });
  }

  saveSettings(changes: Changes<UsualCycle>): Promise<void> {
    return this.run(() => this.save([this.currentSettings.copyWith(changes)]));
  }

  /**
   * Stores choices for the reminder and the calendar. A change of the reminder itself becomes a rule, which all devices
   * of the account will share.
   */
  saveReminderSettings(choices: Changes<ReminderChoices>): Promise<void> {
    return this.run(async () => {
      const { reminderSettings: before, currentSettings: settings } = this;
      const reminders = before.copyWith(choices);
      const isSameRule = ruleFields.every(name => reminders[name] === before[name]);
      await this.save(isSameRule ? [] : [withReminderRule(settings, reminders)], { reminders });
    });
  }

  /** Works the reminder out anew if it is not the one that is expected now. */
  scheduleReminderRebuild(): Promise<void> {
    return this.run(() => this.save([]));
  }

  /**
   * Stores what `work` gives in place of the present rows, for the sync with the cloud. `seen`: with these rows, all is
   * here that the cloud had then.
   */
  changeRows(
    work: (records: CycleRecords, instant: number) => readonly CycleEntityRow[],
    seen: Sight | null,
  ): Promise<void> {
    return this.run(() => {
      const rows = work(this.records, this.clock.instant);
      const { reminders } = this;
      const isNew = seen !== null && (seen.cursor > reminders.cursor || seen.era !== reminders.era);
      const { cursor, era } = isNew ? seen : reminders;
      return this.write(rows, isNew ? reminders.copyWith({ cursor, era }) : reminders);
    });
  }

  /**
   * Moves what was recorded before the sign-in to the account. What overlaps with records of the account stays here, as
   * it is.
   */
  takeGuestRecords(): Promise<MergeOutcome> {
    return this.run(async () => {
      const { records, today, clock } = this;
      const pending = this.pendingGuestRecords.length;
      const rows = guestRowsToMove(this.guests, records, today).map(({ payload }) =>
        records.changedRow(payload, clock.instant, false),
      );
      if (rows.length > 0) await this.write(rows, this.reminders, true);
      const kept = this.pendingGuestRecords.length;
      return { merged: pending - kept, kept };
    });
  }

  /** Removes an account that leaves this device. What it has not sent stays for it, unless it was deleted. */
  removeAccount(userId: number, isDeleted: boolean): Promise<void> {
    return this.queue.run(async () => {
      await this.database.removeAccount(`${userId}`, isDeleted);
      await this.read();
    });
  }

  /** Lets the account go on under another id. */
  moveAccount(formerId: number, userId: number): Promise<void> {
    return this.queue.run(() => this.database.moveAccount(`${formerId}`, `${userId}`));
  }

  /** Makes one change after the other. It fails when somebody else is signed in by then. */
  private run<T>(change: () => Promise<T>): Promise<T> {
    const { accountKey } = this;
    return this.queue.run(() => {
      if (accountKey !== this.accountKey) throw new RefusedChangeError('账号已切换，请重新打开');
      return change();
    });
  }

  private async read(): Promise<void> {
    const { accountKey, database } = this;
    const [rows, reminders, guests] = await Promise.all([
      database.readEntities(accountKey),
      database.readOptions(accountKey),
      accountKey === guestAccount ? [] : database.readGuests(),
    ]);
    if (accountKey !== this.accountKey) return;
    this.loadedAccount = accountKey;
    this.guests = guests;
    this.show(new CycleRecords(rows), reminders);
  }

  private show(records: CycleRecords, reminders: CycleReminderState): void {
    this.records = records;
    this.reminders = reminders;
    this.known = null;
    this.revision.increment();
  }

  private dayOf(day: DateTime): CycleDayRecord {
    return this.dayRecordOn(day) ?? new CycleDayRecord({ date: day });
  }

  /** Stores records and the reminder that belongs to them, all or nothing. */
  private async save(
    saved: readonly CycleRecord[],
    { deletedPeriod = null, reminders = this.reminders }: OtherChanges = {},
  ): Promise<void> {
    for (const record of saved) if (record instanceof CyclePeriod) validatePeriodDates(record, this);
    const { instant } = this.clock;
    const rows = saved.map(record => this.records.rowFor(record, instant));
    if (deletedPeriod) rows.push(this.records.deletionOf(deletedPeriod, instant));
    await this.write(rows, reminders);
  }

  /** Writes rows and plans the reminder. With `isMove`, the rows were recorded before the sign-in. */
  private async write(
    rows: readonly CycleEntityRow[],
    reminders: CycleReminderState,
    isMove = false,
  ): Promise<void> {
    const { accountKey } = this;
    const records = rows.length > 0 ? this.records.with(rows) : this.records;
    const estimate = estimateCycle(records.periods, records.settings, this.today);
    const planned = withReminderPlan(reminders, estimate, records.settings, this.clock.now);
    if (rows.length === 0 && planned === this.reminders) return;
    await this.database.write(accountKey, rows, planned, isMove);
    if (accountKey !== this.accountKey) return;
    if (isMove) {
      const moved = new Set(rows.map(({ entityKey }) => entityKey));
      this.guests = this.guests.filter(({ entityKey }) => !moved.has(entityKey));
    }
    this.show(records, planned);
  }
}

export const cycleManagerKey = new ServiceKey<CycleManager>('cycleManager');
