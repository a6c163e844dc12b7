import type { DateTime } from '../../base/time/date_time.ts';
import { lunarYearOf } from '../../calendar_core/lunar/lunar_year_of.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';
import { anniversaryMilestoneItems } from './anniversary_milestone_items.ts';
import { AnniversaryMilestones } from './anniversary_milestones.ts';
import { nextReturn, originDateOf } from './special_dates.ts';
import { compareSpecialDays, entriesOf, listedOnce, type SpecialDayEntry } from './special_day_entry.ts';

export interface AnniversaryEntry extends SpecialDayEntry {
  /** Years that are complete on the next date; 0 when unknown and for a milestone. */
  readonly years: number;
  /** The milestone item that falls on the next date. */
  readonly milestone: CalendarEvent | null;
}

/** The day from which an anniversary counts. Null for other items. */
export function anniversaryOriginDate({ specialData, start }: CalendarEvent): DateTime | null {
  if (specialData?.type !== 'anniversary' || !start) return null;
  return originDateOf(specialData, start) ?? start.date;
}

/** The next day from `today` on that is the anniversary's first one or a return of it. Milestones do not count. */
export function nextAnniversaryDate(item: CalendarEvent, today: DateTime): DateTime | null {
  const origin = anniversaryOriginDate(item);
  if (!origin) return null;
  const isAhead = !origin.isBefore(today);
  if (AnniversaryMilestones.fromItem(item).annual) return nextReturn(item, isAhead ? origin : today);
  return isAhead ? origin : null;
}

/**
 * The entry of an anniversary, or null. What is celebrated only once is counted from that day when it is over; what
 * returned until its end is listed no more.
 */
export function buildAnniversaryEntry(item: CalendarEvent, today: DateTime): AnniversaryEntry | null {
  const { specialData } = item;
  const origin = anniversaryOriginDate(item);
  if (!specialData || !origin) return null;
  const ownDate = nextAnniversaryDate(item, today);
  const milestone = anniversaryMilestoneItems(item).find(
    ({ start }) => start && !start.isBefore(today) && !ownDate?.isBefore(start),
  );
  if (!milestone && !ownDate && AnniversaryMilestones.fromItem(item).annual) return null;
  const nextDate = milestone?.start ?? ownDate ?? origin;
  const isCounted = !milestone && specialData.hasKnownOriginYear(today.year);
  const year = specialData.isLunar ? lunarYearOf(nextDate) : nextDate.year;
  return {
    item,
    nextDate,
    daysLeft: nextDate.daysSince(today),
    years: isCounted ? year - specialData.originYear : 0,
    milestone: milestone ?? null,
  };
}

export function buildAnniversaryEntries(
  items: readonly CalendarEvent[],
  today: DateTime,
): readonly AnniversaryEntry[] {
  return listedOnce(entriesOf(items, item => buildAnniversaryEntry(item, today))).sort(compareSpecialDays);
}
