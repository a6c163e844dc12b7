import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import { reportFeatureAction, type UsageEvents } from '../../app_state/usage_events.ts';
import { ChangeNotifier } from '../../base/change/change_notifier.ts';
import type { Clock } from '../../base/time/clock.ts';
import type { ClockTime } from '../../base/time/clock_time.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import { type Duration, microsPerHour } from '../../base/time/duration.ts';
import { clockText } from '../../calendar_core/days/date_texts.ts';
import { type PickedDate, toPickedDate, toSolarDate } from '../../calendar_core/lunar/picked_date.ts';
import {
  isTiedToZone,
  itemDuration,
  occurrenceEnd,
} from '../../calendar_core/recurrence/occurrence_times.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { endTimezoneOf } from '../../calendar_core/recurrence/repeating_item.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { changedDateFields, type FormDates, saysSame } from '../../calendar_core/typed_dates/form_dates.ts';
import type { EventReminder } from '../../events/model/event_reminder.ts';
import {
  rememberReminders,
  replaceByDefaults,
  usualReminders,
} from '../../events/operations/default_reminders.ts';
import { lastDayOfSpan } from '../../events/range/item_days.ts';
import { lunarRepeatSpec } from '../../events/series/lunar_repeat_spec.ts';
import { alignRepeatToNewStart, shiftRuleForMovedStart } from '../../events/series/repeat_alignment.ts';
import { byDeviceClock, noZones } from '../../events/series/utc_dates.ts';
import { leaveZones, type ZonedTimes } from '../../ui_common/pickers/time_zones/change_zones.ts';
import { daysBetweenEnds, firstOccurrenceEnd, isEveryDay, isVeryLong } from './daily_repeat.ts';
import { type DurationPreset, durationPresets, formatDurationText } from './durations.ts';
import { datesOf, type ItemDates, inUtcAsBefore, noItemDates } from './item_dates.ts';
import { moveEnd, moveEndTime, moveStart, moveToNow, nextHour } from './move_span.ts';

type SectionItem = ItemDates & { readonly reminders: readonly EventReminder[] | null };

interface DateSectionInput {
  readonly kind: 'event' | 'todo';
  /** The event or todo that is edited. A new item gets its dates by `begin`. */
  readonly item?: SectionItem | undefined;
  readonly clock: Clock;
  readonly settings: AppSettings;
  readonly usage: UsageEvents;
  /** Whether words have named the time that the item has. */
  readonly isTimeTyped?: () => boolean;
}

interface NewDates {
  /** The start. Without it the item begins with the next full hour. */
  readonly start?: DateTime | undefined;
  /** Whether the item lasts all day. Without it, as the user has set it. */
  readonly allDay?: boolean | undefined;
}

/**
 * When the item of a form takes place, how it repeats and when it reminds. The form keeps it also while the section is
 * folded away, and its title changes it.
 */
export class DateSectionState extends ChangeNotifier {
  dates: ItemDates;
  reminders: readonly EventReminder[];
  /** Whether the length is the usual one, was chosen as a length, or comes from an end of its own. */
  length: 'usual' | 'chosen' | 'custom' = 'usual';
  /**
   * Whether the reminders were chosen by the user, or stored. Otherwise they are the usual ones, and follow the dates.
   */
  areRemindersOwn: boolean;
  /**
   * Whether the day was chosen by hand, if only the one that was there already, or stored. 全天 and a length are no
   * choice of a day.
   */
  isDayOwn = true;
  /** What was chosen by hand, for the next new item: not what words or a template have brought. */
  private chosen: { readonly allDay?: boolean; readonly reminders?: readonly EventReminder[] } = {};
  /** While the item is a whole day, the reminders for its times, and the reverse. */
  private otherReminders: readonly EventReminder[] | null = null;
  /** The dates with which a long item became a daily one. The section says so until they are changed. */
  private dailyDates: ItemDates | null = null;
  /**
   * The dates before the zones were hidden, and without them. Unless these were changed, the zones come back when they
   * are shown again.
   */
  private zonedDates: { readonly dates: ItemDates; readonly without: ItemDates } | null = null;

  /** The dates as the item came with them. */
  private stored: ItemDates = noItemDates;

  constructor(private readonly input: DateSectionInput) {
    super();
    const { item } = input;
    this.dates = item ? this.datesToEdit(item) : noItemDates;
    this.reminders = item?.reminders ?? [];
    this.areRemindersOwn = item !== undefined;
  }

  private datesToEdit(item: ItemDates): ItemDates {
    this.stored = datesOf(item);
    return byDeviceClock(this.stored);
  }

  get isTodo(): boolean {
    return this.input.kind === 'todo';
  }

  get hasDate(): boolean {
    return this.dates.start !== null;
  }

  get isLunar(): boolean {
    return this.dates.specialData?.isLunar ?? false;
  }

  get hasZones(): boolean {
    return Boolean(this.dates.startTimezone || this.dates.endTimezone);
  }

  /** The dates for the title, which reads all of them by the clock of the start. */
  get formDates(): FormDates {
    const { dates } = this;
    const { start, startTimezone } = dates;
    const length = endTimezoneOf(dates) === startTimezone ? null : itemDuration(dates);
    return start && length !== null ? { ...dates, end: start.add(length) } : dates;
  }

  /** The values for the record: `event.copyWith(section.fields)`. */
  get fields() {
    const { reminders, input } = this;
    const dates = inUtcAsBefore(this.dates, this.stored);
    // A whole day is the same everywhere, and needs no zones.
    const isNowAllDay = dates.allDay && !input.item?.allDay;
    return { ...dates, ...(isNowAllDay && noZones), reminders };
  }

  /** Gives the item its first dates. */
  begin({ start, allDay = isUsuallyAllDay(this.input.settings) }: NewDates = {}): void {
    const { now } = this.input.clock;
    const first = start?.with({ second: 0, millisecond: 0, microsecond: 0 }) ?? nextHour(now);
    const times = allDay
      ? { start: first.date, end: first.date }
      : { start: first, end: first.add(this.usualLength) };
    this.dates = { ...noItemDates, ...times, allDay };
    this.length = 'usual';
    if (this.reminders.length === 0) this.reminders = usualReminders(this.input, this.dates);
    this.notify();
  }

  /** Takes the dates away. A todo needs none. */
  clear(): void {
    this.show({ ...noItemDates, reminders: null }, { areRemindersOwn: false, isDayOwn: true });
  }

  /** Shows an item with its dates as they came. Only a change has its lunar date worked out anew. */
  show(item: SectionItem, own: Pick<DateSectionState, 'areRemindersOwn' | 'isDayOwn'>): void {
    this.dates = this.datesToEdit(item);
    this.reminders = item.reminders ?? [];
    this.areRemindersOwn = own.areRemindersOwn;
    this.isDayOwn = own.isDayOwn;
    this.length = 'usual';
    this.chosen = {};
    this.otherReminders = null;
    this.notify();
  }

  /** Takes over what the title says. */
  fill(typed: FormDates): void {
    const { dates: before, formDates } = this;
    // Most keys change no date.
    if (changedDateFields(formDates, typed).length === 0) return;
    const { start, end, allDay, recurrence, specialData, startTimezone = null } = typed;
    const zones = saysSame('zone', formDates, typed)
      ? {}
      : { ...noZones, startTimezone, endTimezone: startTimezone };
    const span = { ...before, ...zones, allDay };
    const times = allDay
      ? { start: start?.date ?? null, end: end?.date ?? null }
      : { start, end: start && end && occurrenceEnd(span, start, end.since(start)) };
    this.put({ ...zones, ...times, allDay, recurrence, specialData });
    if (itemDuration(this.dates) !== itemDuration(before)) this.length = 'usual';
    this.notify();
  }

  /** Switches between whole days and times. The days stay. */
  setAllDay(allDay: boolean): void {
    const { start } = this.dates;
    if (!start) return;
    this.length = 'usual';
    this.chosen = { ...this.chosen, allDay };
    const { reminders } = this;
    if (allDay !== this.dates.allDay) {
      this.reminders = this.otherReminders ?? replaceByDefaults(this.input.settings, reminders, allDay);
      this.otherReminders = reminders;
    }
    const lastDay = lastDayOfSpan({ ...this.dates, start });
    if (allDay) {
      this.adjust({ allDay, start: start.date, end: lastDay });
      return;
    }
    const hour = this.input.clock.now.hour + 1;
    const time = start.date.with({ hour: hour > 23 ? 9 : hour });
    const { startTimezone: endTimezone, startTimezoneDefinition: endTimezoneDefinition } = this.dates;
    const end = time.addDays(lastDay.daysSince(start)).add(this.usualLength);
    // In the zone of a landing the item would last as long as the clocks are apart.
    this.adjust({ allDay, start: time, end, endTimezone, endTimezoneDefinition });
  }

  /** Moves the item on when another day has begun, and nobody has chosen the last one. */
  moveToNow(): void {
    this.adjust(moveToNow(this.dates, this.input.clock.now));
  }

  /**
   * Changes the zones. The item stays the same moment, on whatever day that is there, and its repeat goes along. But a
   * time that words have named is meant by the clock of the zone.
   */
  changeZones(moved: ZonedTimes): void {
    const { start, recurrence, specialData } = this.dates;
    const dates = { ...this.dates, ...moved };
    if (start && this.input.isTimeTyped?.()) this.change({ ...moved, ...moveStart(dates, start) });
    else if (!start || !dates.start || !recurrence) this.change(moved);
    else {
      const rule = shiftRuleForMovedStart(recurrence, start.date, dates.start.date, specialData);
      this.change({ ...moved, recurrence: rule });
    }
  }

  /**
   * Shows the zones or takes them away. Without zones the item stays the same moment; a lunar one belongs to its date
   * and keeps what its clock shows.
   */
  setZonesShown(isShown: boolean): void {
    const { dates, zonedDates } = this;
    if (isShown) {
      const { name } = deviceTimeZone();
      const isUntouched = zonedDates?.without === dates;
      this.change(isUntouched ? zonedDates.dates : { startTimezone: name, endTimezone: name });
      return;
    }
    if (isTiedToZone(dates)) this.changeZones(leaveZones(dates));
    this.change(noZones);
    this.zonedDates = { dates, without: this.dates };
  }

  /** Takes over all that somebody else has put together, such as a template. */
  take(dates: ItemDates, reminders: readonly EventReminder[]): void {
    this.length = 'usual';
    this.chosen = {};
    this.otherReminders = null;
    this.reminders = reminders;
    this.areRemindersOwn = true;
    this.change(dates);
  }

  /** Goes on with the dates of another form: an event becomes a todo. A length that nobody has chosen is not kept. */
  takeOver(other: DateSectionState): void {
    const { dates, length, reminders } = other;
    const isUsual = length === 'usual' && !dates.allDay && itemDuration(dates) === other.usualLength;
    const end = dates.start && isUsual ? occurrenceEnd(dates, dates.start, this.usualLength) : dates.end;
    this.take({ ...dates, end }, reminders);
    this.length = length;
    this.areRemindersOwn = other.areRemindersOwn;
    this.isDayOwn = other.isDayOwn;
    this.chosen = other.chosen;
  }

  /** Sets the day that was chosen in a shortcut. */
  setDay(day: DateTime): void {
    this.setStartDate(toPickedDate(day));
  }

  /** Sets the first day. The length stays. */
  setStartDate(picked: PickedDate): void {
    const day = toSolarDate(picked);
    if (!day || !this.dates.start) return;
    const start = onDay(this.dates.start, day);
    this.place(moveStart(this.dates, start), picked);
  }

  setStartTime({ hour, minute }: ClockTime): void {
    const { start } = this.dates;
    if (start) this.change(moveStart(this.dates, start.date.with({ hour, minute })));
  }

  /** Sets the last day. The start stays, unless the end would lie before it. */
  setEndDate(picked: PickedDate): void {
    const day = toSolarDate(picked);
    const { end, allDay } = this.dates;
    if (!day || !end) return;
    this.length = allDay ? 'usual' : 'custom';
    this.place(moveEnd(this.dates, onDay(end, day)), picked);
  }

  setEndTime({ hour, minute }: ClockTime): void {
    const { end } = this.dates;
    if (!end) return;
    this.length = 'custom';
    this.change(moveEndTime(this.dates, end.date.with({ hour, minute })));
  }

  /** The lengths to choose from. An event has no moment without a length. */
  get durationPresets(): readonly DurationPreset[] {
    return this.isTodo ? allPresets : allPresets.filter(preset => preset !== 'noDuration');
  }

  get durationPreset(): DurationPreset {
    if (this.length === 'custom') return 'custom';
    const duration = itemDuration(this.dates);
    return this.durationPresets.find(preset => durationPresets[preset].duration === duration) ?? 'custom';
  }

  get durationText(): string {
    const preset = this.durationPreset;
    const duration = itemDuration(this.dates) ?? 0;
    if (preset === 'noDuration') return '+ 时长';
    return preset === 'custom' && duration > 0 ? formatDurationText(duration) : durationPresets[preset].label;
  }

  /** Whether the item has a start and no more. */
  get isMoment(): boolean {
    return !this.dates.allDay && this.durationPreset === 'noDuration';
  }

  chooseDuration(preset: DurationPreset): void {
    const { dates, isMoment } = this;
    const { start, startTimezone, startTimezoneDefinition } = dates;
    if (!start) return;
    if (preset !== this.durationPreset) this.report('select_duration', preset);
    // An item that was one moment, or becomes one, has one zone.
    const span =
      isMoment || preset === 'noDuration'
        ? { ...dates, end: start, endTimezone: startTimezone, endTimezoneDefinition: startTimezoneDefinition }
        : dates;
    const { duration } = durationPresets[preset];
    this.length = duration === null ? 'custom' : 'chosen';
    this.adjust(duration === null ? span : { ...span, end: occurrenceEnd(span, start, duration) });
  }

  /** Sets the repeat. A very long item that is to repeat each day no longer goes on for all of its days. */
  takeRule(recurrence: RecurrenceRule | null): void {
    const { dates, dailyDates } = this;
    this.isDayOwn = true;
    const isDaily = recurrence !== null && isEveryDay(recurrence);
    const isEndless = isDaily && !recurrence.count && !recurrence.until;
    if (isDaily && !dates.recurrence && isVeryLong(dates)) {
      const end = firstOccurrenceEnd(dates);
      if (!end) return;
      this.put({ end, recurrence });
      this.dailyDates = isEndless ? this.dates : null;
    } else {
      this.put({ recurrence });
      this.dailyDates = isEndless && dailyDates === dates ? this.dates : null;
    }
    this.notify();
  }

  get suggestion(): DailySuggestion | null {
    const { dates, dailyDates, isTodo } = this;
    const noun = isTodo ? '待办' : '日程';
    if (dailyDates === dates) return { isApplied: true, message: this.dailyText(noun) };
    if (dates.recurrence || !isVeryLong(dates)) return null;
    return { isApplied: false, message: `当前是一条连续跨天的${noun}。` };
  }

  /** Lets the item repeat each day, as many times as it has days. */
  applySuggestion(): void {
    const { dates } = this;
    const end = firstOccurrenceEnd(dates);
    if (!end) return;
    const count = daysBetweenEnds(dates) - daysBetweenEnds({ ...dates, end }) + 1;
    this.change({ end, recurrence: new RecurrenceRule({ frequency: 'daily', count }) });
    this.report('apply_daily_repeat_suggestion');
  }

  /** Sets a repeat for which the user was asked how many times, and needs the suggestion no longer. */
  takeCountedRule(rule: RecurrenceRule): void {
    this.takeRule(rule);
    this.dailyDates = null;
    this.notify();
  }

  setReminders(reminders: readonly EventReminder[]): void {
    this.reminders = reminders;
    this.areRemindersOwn = true;
    this.chosen = { ...this.chosen, reminders };
    this.notify();
  }

  /**
   * Remembers for the next new item what was chosen by hand, and still holds. Forms of new items call it when they
   * save.
   */
  rememberChoices(): void {
    const { settings } = this.input;
    const { reminders, chosen } = this;
    const { allDay } = this.dates;
    if (this.isTodo) settings.change({ lastTodoHasTime: this.hasDate });
    if (!this.hasDate) return;
    if (chosen.reminders === reminders) rememberReminders(settings, reminders, allDay);
    if (chosen.allDay === allDay) settings.change({ lastAllDaySelection: allDay });
  }

  change(changes: Partial<ItemDates>): void {
    this.isDayOwn = true;
    this.adjust(changes);
  }

  private adjust(changes: Partial<ItemDates>): void {
    this.put(changes);
    this.notify();
  }

  /**
   * Sets times that were picked in one of the calendars. The days of a rule are numbers of one calendar: in the other
   * one they are those of the start.
   */
  private place(times: Pick<ItemDates, 'start' | 'end'>, { isLunar }: PickedDate): void {
    const { recurrence: rule } = this.dates;
    const { start } = times;
    const specialData = isLunar ? new SpecialDateData({ isLunar }) : null;
    const isOtherCalendar = isLunar !== this.isLunar && rule?.monthlyType;
    const recurrence = start && isOtherCalendar ? alignRepeatToNewStart(rule, start, specialData) : rule;
    this.change({ ...times, specialData, recurrence });
  }

  private put(changes: Partial<ItemDates>): void {
    const dates = { ...this.dates, ...changes };
    this.dates = { ...dates, specialData: lunarRepeatSpec(dates) };
    if (!this.areRemindersOwn) this.reminders = usualReminders(this.input, this.dates);
  }

  private dailyText(noun: string): string {
    const { start, end, allDay } = this.dates;
    if (allDay || !start || !end) return `已改为每天一条全天${noun}。`;
    if (this.hasZones && !this.isLunar) return '已调整每次起止日期，请核对时区和时间。';
    return `已改为每天 ${clockText(start)}—${end.isSameDay(start) ? '' : '次日'}${clockText(end)}。`;
  }

  private get usualLength(): Duration {
    return this.isTodo ? 0 : microsPerHour;
  }

  private report(action: string, variant?: string): void {
    reportFeatureAction(this.input.usage, this.isTodo ? 'todo' : 'schedule', action, variant);
  }
}

/** Whether new items last all day, as the user has set it in 全天状态. */
export function isUsuallyAllDay({ formAllDayMode, lastAllDaySelection }: AppSettings): boolean {
  return formAllDayMode === '__last__' ? lastAllDaySelection : formAllDayMode === 'true';
}

interface DailySuggestion {
  readonly isApplied: boolean;
  readonly message: string;
}

const allPresets = Object.keys(durationPresets) as DurationPreset[];

function onDay({ hour, minute }: DateTime, day: DateTime): DateTime {
  return day.with({ hour, minute });
}
