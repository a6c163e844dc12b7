import type { DateTime } from '../../base/time/date_time.ts';
import { occurrenceEnd } from '../../calendar_core/recurrence/occurrence_times.ts';
import type { RepeatingItem } from '../../calendar_core/recurrence/repeating_item.ts';
import { newRecord } from '../model/sync_record.ts';
import { asOrdinaryDay } from '../special_days/as_ordinary_day.ts';
import type { CarriedDays, SeriesMove } from './carried_days.ts';
import { exclusionDateFor, exDatesBefore, exDatesWith } from './exclusion_dates.ts';
import { withLeapDay } from './leap_day.ts';
import { rescheduleSeries } from './reschedule_series.ts';
import { isRescheduled } from './schedule_changes.ts';
import { idFromDay } from './series_family.ts';
import type { SeriesContext, SeriesItem, SeriesScope } from './series_item.ts';
import { seriesRuleEndingBefore } from './split_series.ts';

export interface OccurrenceChange<Item> {
  /** The item as it is stored now. One that does not repeat is a series of one. */
  readonly series: Item;
  /** The day of the occurrence. */
  readonly date: DateTime;
  readonly scope: SeriesScope;
  /** Makes the occurrence what the user wants it to be. */
  readonly edit: (occurrence: Item) => Item;
}

export type ChangedSeries<Item> =
  /** The occurrence is an item of its own. */
  | { readonly scope: 'single'; readonly series: Item; readonly added: Item; readonly move: null }
  /** The series ends before the occurrence, and another one begins with it. */
  | {
      readonly scope: 'future';
      readonly series: Item;
      readonly added: Item;
      readonly carried: CarriedDays;
      readonly move: SeriesMove | null;
    }
  /** Nothing is carried when the series keeps its days. */
  | {
      readonly scope: 'all';
      readonly series: Item;
      readonly added: null;
      readonly carried: CarriedDays | null;
      readonly move: SeriesMove | null;
    };

export function changeOccurrence<Item extends SeriesItem<Item>>(
  context: SeriesContext,
  { series, date, scope, edit }: OccurrenceChange<Item>,
): ChangedSeries<Item> {
  const occurrence = occurrenceOn(series, date);
  const edited = edit(occurrence);
  const ownRecord = { ...newRecord, id: idFromDay(series, date) };
  switch (scopeOf(series, date, scope)) {
    case 'single':
      return {
        scope: 'single',
        series: series.copyWith({ exDates: exDatesWith(series, date) }),
        added: asOrdinaryDay(edited, occurrence).copyWith({ ...ownRecord, recurrence: null, exDates: null }),
        move: null,
      };
    case 'future': {
      const { next, ...moved } = rescheduleSeries(context, { series, occurrence, edited, isWhole: false });
      return {
        scope: 'future',
        series: seriesBefore(series, date),
        added: withLeapDay(context.expander, series, date, next).copyWith(ownRecord),
        ...moved,
      };
    }
    case 'all': {
      if (!isRescheduled(occurrence, edited)) {
        const { start, end, specialData } = series;
        return {
          scope: 'all',
          series: edited.copyWith({ start, end, specialData }),
          added: null,
          carried: null,
          move: null,
        };
      }
      const { next, ...moved } = rescheduleSeries(context, { series, occurrence, edited, isWhole: true });
      return { scope: 'all', series: next, added: null, ...moved };
    }
  }
}

/**
 * What a scope means for this item. Without a rule there is only all of it, and from the first day on is all of it too.
 */
export function scopeOf(
  { start, recurrence }: RepeatingItem,
  date: DateTime,
  scope: SeriesScope,
): SeriesScope {
  if (!start || !recurrence) return 'all';
  return scope === 'future' && date.daysSince(start) <= 0 ? 'all' : scope;
}

/** What is left of a series that ends before this date. */
export function seriesBefore<Item extends SeriesItem<Item>>(series: Item, date: DateTime): Item {
  return series.copyWith({
    recurrence: series.recurrence && seriesRuleEndingBefore(series.recurrence, date),
    exDates: exDatesBefore(series, date),
  });
}

/** What a series would be if it were cut there, and nothing else changed. */
export function seriesFrom<Item extends SeriesItem<Item>>(
  context: SeriesContext,
  series: Item,
  date: DateTime,
): Item {
  const { added } = changeOccurrence(context, { series, date, scope: 'future', edit: day => day });
  if (!added?.start) return series;
  // Nobody cuts a series on a day that it leaves out, so the cut brings that one back.
  const isLeftOut = series.exDates?.some(day => day.isSameDay(date));
  return isLeftOut ? added.copyWith({ exDates: exDatesWith(added, added.start) }) : added;
}

function occurrenceOn<Item extends SeriesItem<Item>>(series: Item, date: DateTime): Item {
  if (!series.start) return series;
  const start = exclusionDateFor(series, date);
  const end = occurrenceEnd(series, start);
  return series.copyWith({ start, end, specialData: series.specialData?.forOccurrence(start, end) });
}
