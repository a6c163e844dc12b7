import type { DateTime } from '../../base/time/date_time.ts';
import { occurrenceEnd } from '../../calendar_core/recurrence/occurrence_times.ts';
import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import type { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import type { RepeatingItem } from '../../calendar_core/recurrence/repeating_item.ts';
import type { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { type CarriedDays, carryExceptionDates, type SeriesMove } from './carried_days.ts';
import { isUsedUp } from './exclusion_dates.ts';
import { standsForLeapDay } from './leap_day.ts';
import { alignLegalDayMode } from './legal_day_mode.ts';
import { alignRepeatSettings, alignRepeatToNewStart, shiftRuleForMovedStart } from './repeat_alignment.ts';
import type { SeriesContext, SeriesItem } from './series_item.ts';
import { firstFittingStart, namesDay, nextNamedDay, withDayOfBoth } from './series_start.ts';
import { adjustRuleForSplit } from './split_series.ts';
import { byDeviceClock, fromUtc, isInUtc } from './utc_dates.ts';

interface Rescheduling<Item> {
  readonly series: Item;
  readonly occurrence: Item;
  readonly edited: Item;
  /** Whether the earlier occurrences are meant too. */
  readonly isWhole: boolean;
}

interface Rescheduled<Item> {
  readonly next: Item;
  /** Where the days excluded from the old series went. */
  readonly carried: CarriedDays;
  /** Null when one of the two has no days. */
  readonly move: SeriesMove | null;
}

/** The series that has the occurrence as it was edited. */
export function rescheduleSeries<Item extends SeriesItem<Item>>(
  context: SeriesContext,
  rescheduling: Rescheduling<Item>,
): Rescheduled<Item> {
  const { series, occurrence, edited } = rescheduling;
  const [first, shown, exDates] = [series.start, occurrence.start, series.exDates ?? []];
  if (!isInUtc(series) || isInUtc(edited) || !first || !shown) return reschedule(context, rescheduling);
  // What leaves UTC goes on from the days on which it was shown. Where summer time sets these apart, the edited one counts.
  const shownHere = fromUtc(shown);
  const daysApart = shownHere.daysSince(shown);
  const here = byDeviceClock(occurrence);
  const { next, carried, move } = reschedule(context, {
    ...rescheduling,
    series: series.copyWith({
      ...here,
      start: shownHere.addDays(first.daysSince(shown)),
      exDates: exDates.map(date => date.addDays(daysApart)),
    }),
    occurrence: occurrence.copyWith(here),
  });
  return {
    next,
    carried: new Map([...carried].map(([day, newDate]) => [day - daysApart, newDate])),
    move: move && { ...move, days: move.days + daysApart },
  };
}

function reschedule<Item extends SeriesItem<Item>>(
  context: SeriesContext,
  rescheduling: Rescheduling<Item>,
): Rescheduled<Item> {
  const { series, occurrence, edited, isWhole } = rescheduling;
  const { start: pickedStart, specialData } = edited;
  const { start: date, recurrence: oldRule } = occurrence;
  const rule = followingRule(context, rescheduling);
  if (!series.start || !date || !pickedStart || !rule) {
    return { next: edited.copyWith({ recurrence: rule, exDates: null }), carried: new Map(), move: null };
  }

  const move = moveOf(rescheduling, { date, pickedStart, rule });
  const { shownStart, days, isTogether } = move;
  const firstDate = isWhole ? series.start : date;
  const endedRule = adjustRuleForSplit(context.expander, series, firstDate, firstDate.addDays(days), rule);
  const keepsDays = days === 0 && namesSameDays(rule, oldRule);
  const ownDay = keepsDays ? series.start : pickedStart;
  const expected = pickedStart.addDays(firstDate.daysSince(pickedStart) + days);
  // The shown day may be a 31st that stands on 28 February, and stays in that month.
  const isCutShort = series.start.day > date.day && shownStart.month === date.month;
  const movedRule =
    isTogether && isWhole && !specialData?.isLunar
      ? withDayOfBoth(endedRule, expected, shownStart, isCutShort)
      : endedRule;
  const seriesFrom = (start: DateTime): RepeatingItem => {
    const recurrence = withOwnDay(movedRule, ownDay, start, specialData);
    return { ...edited, start, recurrence };
  };
  const keepsStart =
    isTogether && (keepsDays || (hasDaysOfItsOwn(series) && namesDay(seriesFrom(expected), shownStart)));
  const start = keepsStart ? expected : firstFittingStart(expected, shownStart, seriesFrom, isTogether);
  const next = edited.copyWith({
    start,
    end: occurrenceEnd(edited, start),
    recurrence: seriesFrom(start).recurrence,
    specialData: keepsDays ? withOwnLunarDate(specialData, occurrence, series) : specialData,
    exDates: null,
  });
  // A day that only stands in for the one in the form may have been cancelled before.
  const isPlaced = isTogether || shownStart.isSameDay(pickedStart);
  const carried = carryExceptionDates(
    context.expander,
    series,
    firstDate,
    next,
    isPlaced ? move : { days, isTogether },
  );
  const shortened = next.copyWith({ exDates: [...carried.values()] });
  // With all of its days cancelled nobody would ever see it again.
  if (isUsedUp(context.expander, shortened)) return { next, carried: new Map(), move };
  return { next: shortened, carried, move };
}

interface EditedDay {
  /** Start of the occurrence before the edit, and what the user has picked. */
  readonly date: DateTime;
  readonly pickedStart: DateTime;
  readonly rule: RecurrenceRule;
}

/**
 * Where a series gets days on which the edited one does not fall, the next one takes its place: Mondays become
 * Tuesdays from the first one on.
 */
function moveOf(
  { occurrence, edited }: Pick<Rescheduling<RepeatingItem>, 'occurrence' | 'edited'>,
  { date, pickedStart, rule }: EditedDay,
): SeriesMove {
  const { recurrence: oldRule } = occurrence;
  if (!oldRule) return { shownStart: pickedStart, days: pickedStart.daysSince(date), isTogether: false };
  const movesTo = (start: DateTime) => movesTogether(occurrence, { ...edited, start }, oldRule, rule);
  const hasOtherDays = !namesSameDays(oldRule, edited.recurrence) && !movesTo(pickedStart);
  const shownStart = hasOtherDays ? nextNamedDay(rule, pickedStart, edited.specialData) : pickedStart;
  const isTogether = movesTo(shownStart);
  return { shownStart, days: (isTogether ? shownStart : pickedStart).daysSince(date), isTogether };
}

/** Days that the user picked anew hold. Those left as they were follow an occurrence that goes to another day. */
function followingRule(
  { statutoryDays }: SeriesContext,
  { series, occurrence, edited, isWhole }: Rescheduling<RepeatingItem>,
): RecurrenceRule | null {
  const { start, recurrence: rule, specialData } = edited;
  const { start: date, recurrence: oldRule } = occurrence;
  if (!start || !rule) return null;
  const isFirst = date !== null && Boolean(series.start?.isSameDay(date));
  if (!date || !oldRule || !namesSameDays(rule, oldRule) || (isFirst && hasDaysOfItsOwn(occurrence))) {
    return alignLegalDayMode(alignRepeatSettings(rule, start, specialData), start, statutoryDays);
  }
  const isLunar = Boolean(specialData?.isLunar);
  const keepsDay = start.isSameDay(date) && isLunar === Boolean(occurrence.specialData?.isLunar);
  if (keepsDay && (isWhole || !standsForLeapDay(date, series))) return rule;
  // A form shows several days beside the first date, and they stay. A later occurrence takes them along: they decide
  // where it is when the whole series moves.
  const shifted = isWhole && !isFirst ? shiftRuleForMovedStart(rule, date, start, specialData) : rule;
  return alignLegalDayMode(alignRepeatToNewStart(shifted, start, specialData), start, statutoryDays);
}

/** How the days of a series have moved from one version of it to another. */
export function moveBetween(before: RepeatingItem, after: RepeatingItem): Omit<SeriesMove, 'shownStart'> {
  const [oldRule, rule] = [before.recurrence, after.recurrence];
  return {
    days: before.start && after.start ? after.start.daysSince(before.start) : 0,
    isTogether: oldRule !== null && rule !== null && movesTogether(before, after, oldRule, rule),
  };
}

/** The day in one version of a series that is this day in another; null when that has no such day. */
export function sameDayIn(
  expander: RecurrenceExpander,
  after: RepeatingItem,
  before: RepeatingItem,
  day: DateTime,
): DateTime | null {
  const { start } = before;
  if (!start || day.daysSince(start) < 0) return null;
  const excluding = { ...before, exDates: [day] };
  const carried = carryExceptionDates(expander, excluding, start, after, moveBetween(before, after));
  return carried.get(day.epochDay) ?? null;
}

/** Whether all days of a series have gone where one of them went. */
function movesTogether(
  { start: date, specialData: oldData }: RepeatingItem,
  { start, specialData }: RepeatingItem,
  oldRule: RecurrenceRule,
  rule: RecurrenceRule,
): boolean {
  if (!date || !start || rule.interval !== oldRule.interval) return false;
  if (Boolean(oldData?.isLunar) !== Boolean(specialData?.isLunar)) return false;
  return namesSameDays(rule, shiftRuleForMovedStart(oldRule, date, start, specialData));
}

/** Whether the days of a series were picked apart from its first one, which the rule does not name then. */
function hasDaysOfItsOwn(series: RepeatingItem): boolean {
  const { start, recurrence, specialData } = series;
  if (!start || !recurrence || specialData?.isLunar) return false;
  return !namesDay(series, start);
}

function namesSameDays(a: RecurrenceRule, b: RecurrenceRule | null): boolean {
  const [days, otherDays] = [a, b].map(
    rule => rule && [rule.frequency, rule.byWeekdays, rule.monthlyType, rule.byMonths],
  );
  return isSameJson(days, otherDays);
}

/**
 * A rule without a day means that of its start. With a start in April the 31st must be written out to stay the 31st, in
 * all months that the rule has.
 */
function withOwnDay(
  rule: RecurrenceRule,
  { day }: DateTime,
  start: DateTime,
  specialData: SpecialDateData | null,
): RecurrenceRule {
  const { frequency, monthlyType, byMonths } = rule;
  const hasMonths = frequency === 'monthly' || (frequency === 'yearly' && (byMonths ?? []).length > 1);
  if (!hasMonths || monthlyType || specialData?.isLunar || start.day >= day) return rule;
  return rule.copyWith({ monthlyType: { type: 'MonthlyDay', days: [day] } });
}

/** The 30th of a lunar month must not become the 29th because the month of the shown day has no more days. */
function withOwnLunarDate(
  edited: SpecialDateData | null,
  { specialData: shown }: RepeatingItem,
  { specialData: own }: RepeatingItem,
): SpecialDateData | null {
  const [date, shownDate] = [edited, shown].map(
    data => data && [data.isLeapMonth, data.lunarMonth, data.lunarDay],
  );
  if (!edited || !own || !isSameJson(date, shownDate)) return edited;
  const { isLeapMonth, lunarMonth, lunarDay } = own;
  return edited.copyWith({ isLeapMonth, lunarMonth, lunarDay });
}

function isSameJson(a: unknown, b: unknown): boolean {
  return JSON.stringify(a) === JSON.stringify(b);
}
