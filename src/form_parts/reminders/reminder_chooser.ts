/*
 * Keeps which reminders of an item are ticked, and builds the resulting list when it is asked for.
 * Ticking, deleting and taking over an edited time all end in `choose`, which replaces the chosen
 * array. Reminders are matched by their trigger alone, so several at one time are ticked and
 * unticked together. The continuous switch is kept apart from the reminders and laid over them on
 * reading; turning it on may first lead through the settings page.
 */
import { settingsPageKey } from '../../app_state/main_pages.ts';
import type { PageOpener } from '../../app_state/page_opener.ts';
import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import { microsPerHour, microsPerMinute } from '../../base/time/duration.ts';
import { EventReminder, ReminderTrigger } from '../../events/model/event_reminder.ts';
import { allDayReminderAt } from '../../events/operations/default_reminders.ts';
import type { Presenter } from '../../ui_common/dialogs/presenter.ts';
import type { ToastCenter } from '../../ui_common/feedback/toast_center.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import type { ReminderDay } from './reminder_editor.ts';

export interface ReminderChooserOptions {
  readonly reminders: readonly EventReminder[];
  readonly allDay: boolean;
}

interface ReminderChooserInput extends ReminderChooserOptions {
  readonly settings: AppSettings;
  readonly presenter: Presenter;
  readonly toasts: ToastCenter;
  readonly pages: PageOpener;
}

/** The state of the reminders of one item: some usual ones are offered, and those that the user has made. */
export class ReminderChooserState extends ViewState<ReminderChooserInput> {
  /**
   * Must stand before `custom`, whose initializer calls `isPreset` and so reads this field. It is
   * worked out once, so a later change of the all-day hour does not move the presets.
   */
  readonly presets = presetsOf(this.props);
  /** The reminders that the user has made, whether they are chosen or not. */
  custom = distinct(
    this.props.reminders.map(({ trigger }) => trigger).filter(trigger => !this.isPreset(trigger)),
  );
  /**
   * Starts as the very array from the props: `changedReminders` compares the two by identity, so a
   * copy here would count as a change.
   */
  private chosen = this.props.reminders;
  /** The reminders as they were chosen once: one that is left out and taken in again does what it did before. */
  private known = this.props.reminders;
  /**
   * One continuous reminder among those given is enough to show the switch as on.
   */
  private isContinuousOn = this.props.reminders.some(reminder => reminder.continuous);
  /** Whether the user has switched 持续提醒. Until then each reminder keeps its own. */
  private isContinuousSet = false;
  /**
   * True from the moment the user agrees to visit the settings until continuous reminders are
   * found allowed there.
   */
  private awaitsSetting = false;

  override start(): void {
    const { settings } = this.props;
    this.listen(settings.settingsChanges, () => {
      // Other settings report here too, so the value itself is checked. The wait ends even when
      // nothing is chosen by then, and the switch then stays as it is.
      if (!this.awaitsSetting || !settings.continuousReminders) return;
      this.awaitsSetting = false;
      if (!this.isEmpty) this.applyContinuous(true);
    });
  }

  /** The chosen reminders, in the order in which they were chosen. */
  get reminders(): readonly EventReminder[] {
    // A new reminder takes the switch, a known one keeps its own until the switch is set. With one
    // continuous and one plain reminder given, an added third becomes continuous and the plain one
    // stays plain.
    return this.chosen.map(reminder =>
      this.isContinuousSet || !has(this.known, reminder.trigger)
        ? reminder.copyWith({ continuous: this.isContinuousOn })
        : reminder,
    );
  }

  /** The chosen reminders, or null while they are as they were. */
  get changedReminders(): readonly EventReminder[] | null {
    // Unticking a reminder and ticking it again makes a new array, so the result is then no longer
    // null.
    return this.chosen === this.props.reminders && !this.isContinuousSet ? null : this.reminders;
  }

  get isEmpty(): boolean {
    return this.chosen.length === 0;
  }

  get isContinuous(): boolean {
    return this.isContinuousOn && !this.isEmpty;
  }

  isChosen(trigger: ReminderTrigger): boolean {
    return has(this.chosen, trigger);
  }

  toggle(trigger: ReminderTrigger): void {
    if (this.isChosen(trigger)) {
      this.choose(without(this.chosen, trigger));
      return;
    }
    // May hold several reminders for one time, and all of them come back. They go to the end of
    // the list, not to their old place.
    const earlier = this.known.filter(reminder => reminder.trigger.equals(trigger));
    this.choose([...this.chosen, ...(earlier.length > 0 ? earlier : [new EventReminder({ trigger })])]);
  }

  clear(): void {
    this.choose([]);
  }

  delete(trigger: ReminderTrigger): void {
    this.custom = this.custom.filter(other => !other.equals(trigger));
    // Forgotten here as well, unlike in `toggle`: the same time chosen later starts as a plain new
    // reminder.
    this.known = without(this.known, trigger);
    this.choose(without(this.chosen, trigger));
  }

  /** How an all-day item says when a reminder rings; null where that is no full hour of a day. */
  dayOf(trigger: ReminderTrigger | null): ReminderDay | null {
    if (!this.props.allDay) return null;
    // A new reminder starts on the day itself, at the hour from the settings.
    if (!trigger) return { daysBefore: 0, hour: this.props.settings.allDayReminderHour };
    const hours = trigger.offset / microsPerHour;
    if (!Number.isInteger(hours)) return null;
    if (trigger.type === 'afterStart') return hours < 24 ? { daysBefore: 0, hour: hours } : null;
    // Days are rounded up and the rest is counted back from midnight: 15 hours before gives 1 day
    // and 24 - 15 = 9 o'clock, and exactly 24 hours gives 1 day and 0 o'clock.
    const daysBefore = Math.ceil(hours / 24);
    return trigger.type === 'beforeStart' && hours > 0 ? { daysBefore, hour: daysBefore * 24 - hours } : null;
  }

  /** Takes over a reminder from the editor, in place of the one that was edited. */
  take(trigger: ReminderTrigger, edited: ReminderTrigger | null): void {
    // A time that is taken is refused, unless it is the edited reminder's own time, saved
    // unchanged.
    if (!edited?.equals(trigger) && this.isChosen(trigger)) {
      this.props.toasts.showToast('已添加相同时间的提醒', { type: 'warning', owner: this });
      return;
    }
    // Changes the trigger and keeps the rest, such as the action and description. Reminders that
    // shared the edited time move together.
    const move = (reminder: EventReminder) =>
      edited?.equals(reminder.trigger) ? reminder.copyWith({ trigger }) : reminder;
    const isReplaced = edited !== null && this.isChosen(edited);
    // Has to come before `toggle`, which looks up the moved reminder here. An edited reminder that
    // was not ticked thus becomes ticked and keeps what it did.
    this.known = this.known.map(move);
    const custom = this.custom.filter(other => !edited?.equals(other));
    // The new time goes to the end of the custom rows, and a preset time gets no custom row. The
    // time may already be there unticked, hence `distinct`.
    this.custom = distinct(this.isPreset(trigger) ? custom : [...custom, trigger]);
    if (isReplaced) this.choose(this.chosen.map(move));
    else this.toggle(trigger);
  }

  async setContinuous(isOn: boolean): Promise<void> {
    const { settings, presenter, pages } = this.props;
    // Turning off needs no permission, and turning on needs none when the global setting is on
    // already.
    if (!isOn || settings.continuousReminders) {
      this.applyContinuous(isOn);
      return;
    }
    const opensSettings = await presenter.showConfirmDialog({
      title: '开启全局持续提醒',
      message: '使用持续提醒，需要先在“声音与提醒”中开启“全局持续提醒”。是否前往设置？',
      confirmLabel: '前往设置',
    });
    if (!opensSettings) return;
    // Set before the page opens, so that a change made there is noticed. The switch itself stays
    // off until then.
    this.awaitsSetting = true;
    pages.open(settingsPageKey, 'reminders');
  }

  private isPreset(trigger: ReminderTrigger): boolean {
    return this.presets.some(preset => preset.equals(trigger));
  }

  private choose(reminders: readonly EventReminder[]): void {
    this.update(() => {
      this.chosen = reminders;
    });
    // Emptying the list also sets the switch to off. A reminder ticked afterwards is therefore not
    // continuous, even if it was before.
    if (this.isEmpty) this.applyContinuous(false);
  }

  private applyContinuous(isOn: boolean): void {
    this.update(() => {
      this.isContinuousOn = isOn;
      // From here on every chosen reminder follows the switch, and `changedReminders` no longer
      // gives null.
      this.isContinuousSet = true;
    });
  }
}

/**
 * Minutes before the start, from the start itself up to one day.
 */
const timedPresets = [0, 5, 10, 15, 30, 60, 24 * 60].map(minutes =>
  ReminderTrigger.relative('beforeStart', minutes * microsPerMinute),
);

function presetsOf({ allDay, settings }: ReminderChooserInput): readonly ReminderTrigger[] {
  if (!allDay) return timedPresets;
  return [0, 1, 2, 3, 7].map(days => allDayReminderAt(days, settings.allDayReminderHour));
}

function has(reminders: readonly EventReminder[], trigger: ReminderTrigger): boolean {
  return reminders.some(reminder => reminder.trigger.equals(trigger));
}

/**
 * Gives a new array even when nothing matched.
 */
function without(reminders: readonly EventReminder[], trigger: ReminderTrigger): readonly EventReminder[] {
  return reminders.filter(reminder => !reminder.trigger.equals(trigger));
}

/**
 * Keeps the first of equal triggers and their order. A Set would not do, since it compares objects
 * by identity.
 */
function distinct(triggers: readonly ReminderTrigger[]): readonly ReminderTrigger[] {
  return triggers.filter((trigger, index) => triggers.findIndex(other => other.equals(trigger)) === index);
}
