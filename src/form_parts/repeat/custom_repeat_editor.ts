import { type FrequencyType, Weekday } from '../../app_state/enumerations.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { StatutoryDayTable } from '../../calendar_core/days/statutory_day_table.ts';
import { toPickedDate } from '../../calendar_core/lunar/picked_date.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { alignLegalDayMode } from '../../events/series/legal_day_mode.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';

export interface RepeatOptions {
  readonly rule: RecurrenceRule | null;
  /** The start of the item that repeats. */
  readonly start: DateTime | null;
  /** Whether the item's days have the numbers of the lunar calendar. */
  readonly isLunar?: boolean | undefined;
  /** Whether days can be left out by the holidays. Not in outside calendars, which know nothing of statutory days. */
  readonly smartSkipEnabled?: boolean | undefined;
}

export interface CustomRepeatOptions extends RepeatOptions {
  /** Whether the editor opens with a number of times to fill in, for whoever comes to set that. */
  readonly startWithCountEnd?: boolean | undefined;
}

interface CustomRepeatEditorInput extends CustomRepeatOptions {
  readonly statutoryDays: StatutoryDayTable;
}

/** What the user has put together, also for frequencies that are not chosen now. */
interface RepeatDraft {
  readonly frequency: FrequencyType;
  readonly interval: number;
  /**
   * The chosen weekdays, in the order in which they were picked, like the days of the month. None: that of the start.
   */
  readonly weekdays: readonly Weekday[];
  readonly isByDate: boolean;
  readonly monthDays: readonly number[];
  readonly weekNumber: number;
  readonly monthWeekday: Weekday;
  readonly end: 'count' | 'until' | null;
  readonly count: number;
  readonly until: DateTime | null;
  readonly skipHolidays: boolean;
  readonly skipAdjustedWorkdays: boolean;
}

export const lastDayOfMonth = -1;
const lastWeek = -1;
/** The number that stands for the last week: no month has more. */
export const mostWeeks = 5;

export class CustomRepeatEditorState extends ViewState<CustomRepeatEditorInput> {
  draft = draftOf(this.props);
  /** The greatest number of times that can be set. A longer series from elsewhere keeps its length. */
  readonly mostTimes = Math.max(this.draft.count, 999);

  /** The rule as it was put together so far. */
  get rule(): RecurrenceRule {
    const { rule: given, start, smartSkipEnabled = true, statutoryDays } = this.props;
    const { frequency, interval, weekdays, isByDate, monthDays, weekNumber, monthWeekday } = this.draft;
    const { end, count, until, skipHolidays, skipAdjustedWorkdays } = this.draft;
    // What the editor does not show, such as the months of a yearly rule, stays as it was.
    const unshown = given?.frequency === frequency ? given : new RecurrenceRule({ frequency });
    const rule = unshown.copyWith({
      interval,
      ...(frequency === 'weekly' && { byWeekdays: weekdays.length > 0 ? weekdays : null }),
      ...(frequency === 'monthly' && {
        monthlyType: isByDate
          ? { type: 'MonthlyDay', days: monthDays }
          : { type: 'MonthlyWeekday', weekNumber, weekday: monthWeekday },
      }),
      count: end === 'count' ? count : null,
      until: end === 'until' ? until : null,
      skipHolidays: smartSkipEnabled && skipHolidays,
      skipAdjustedWorkdays: smartSkipEnabled && skipAdjustedWorkdays,
    });
    return alignLegalDayMode(rule, start, statutoryDays);
  }

  /** The interval in words: 每 2 周 */
  get summary(): string {
    const { dateFilter } = this.rule;
    const days = dateFilter ? { legalWorkday: '的法定工作日', legalHoliday: '的法定节假日' }[dateFilter] : '';
    return `每 ${this.draft.interval} ${frequencyUnits[this.draft.frequency]}${days}`;
  }

  /** Whether the series ends on a day that nobody has named yet. */
  get isEndMissing(): boolean {
    return this.draft.end === 'until' && this.draft.until === null;
  }

  /** The day at which the picker of the end opens: a series that begins later than today cannot end today. */
  proposedEnd(today: DateTime): DateTime {
    const { start } = this.props;
    return this.draft.until?.toDeviceTime() ?? (start?.isAfter(today) ? start.date : today);
  }

  /** The days of the month to choose from, with those that the rule came with, such as the last day but one. */
  get monthDayChoices(): readonly number[] {
    const { monthlyType } = this.props.rule ?? {};
    const given = monthlyType?.type === 'MonthlyDay' ? monthlyType.days : [];
    return [...new Set([...numberedDays, lastDayOfMonth, ...given])];
  }

  /** The number of the chosen week, also for the rule of another app, such as -2. */
  get shownWeekNumber(): number {
    return this.isLastWeek ? mostWeeks : this.draft.weekNumber;
  }

  get isLastWeek(): boolean {
    return this.draft.weekNumber === lastWeek;
  }

  change(changes: Partial<RepeatDraft>): void {
    this.update(() => {
      this.draft = { ...this.draft, ...changes };
    });
  }

  toggleWeekday(weekday: Weekday): void {
    this.change({ weekdays: toggled(this.draft.weekdays, weekday) });
  }

  toggleMonthDay(day: number): void {
    this.change({ monthDays: toggled(this.draft.monthDays, day) });
  }

  takeSkips({ skipHolidays, skipAdjustedWorkdays }: RecurrenceRule): void {
    this.change({ skipHolidays, skipAdjustedWorkdays });
  }

  chooseWeek(number: number): void {
    this.change({ weekNumber: number === mostWeeks ? lastWeek : number });
  }
}

export const frequencyUnits: Readonly<Record<FrequencyType, string>> = {
  daily: '天',
  weekly: '周',
  monthly: '月',
  yearly: '年',
};

const numberedDays = Array.from({ length: 31 }, (_, index) => index + 1);

const newDraft: RepeatDraft = {
  frequency: 'daily',
  interval: 1,
  weekdays: [],
  isByDate: true,
  monthDays: [1],
  weekNumber: 1,
  monthWeekday: 'mo',
  end: null,
  count: 1,
  until: null,
  skipHolidays: false,
  skipAdjustedWorkdays: false,
};

function draftOf({ rule, startWithCountEnd = false, ...item }: CustomRepeatOptions): RepeatDraft {
  const draft = { ...newDraft, ...daysOfStart(item), ...(rule && draftOfRule(rule)) };
  return startWithCountEnd ? { ...draft, end: 'count' } : draft;
}

function daysOfStart({ start, isLunar }: Pick<RepeatOptions, 'start' | 'isLunar'>): Partial<RepeatDraft> {
  if (!start) return {};
  const weekNumber = Math.ceil(start.day / 7);
  return {
    monthDays: [toPickedDate(start, isLunar).day],
    weekNumber: weekNumber === mostWeeks ? lastWeek : weekNumber,
    monthWeekday: Weekday.at(start.weekday - 1),
  };
}

function draftOfRule(rule: RecurrenceRule): Partial<RepeatDraft> {
  const { frequency, interval, byWeekdays, monthlyType, count, until } = rule;
  const { skipHolidays, skipAdjustedWorkdays } = rule;
  return {
    frequency,
    interval,
    weekdays: byWeekdays ?? [],
    ...(monthlyType?.type === 'MonthlyWeekday' && {
      isByDate: false,
      weekNumber: monthlyType.weekNumber,
      monthWeekday: monthlyType.weekday,
    }),
    ...(monthlyType?.type === 'MonthlyDay' && { monthDays: monthlyType.days }),
    // Without a day, the rule means the day of the start, whichever that is.
    ...(frequency === 'monthly' && !monthlyType && { monthDays: [] }),
    end: count !== null ? 'count' : until && 'until',
    count: count ?? 1,
    until,
    skipHolidays,
    skipAdjustedWorkdays,
  };
}

/** Adds a value or takes it away. The last one that is left stays. */
function toggled<Value>(values: readonly Value[], value: Value): readonly Value[] {
  if (!values.includes(value)) return [...values, value];
  return values.length > 1 ? values.filter(other => other !== value) : values;
}
