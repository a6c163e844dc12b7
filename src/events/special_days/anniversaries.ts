import type { DateTime } from '../../base/time/date_time.ts';
import { lunarYearOf } from '../../calendar_core/lunar/lunar_year_of.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';
import { anniversaryMilestoneItems } from './anniversary_milestone_items.ts';
import { AnniversaryMilestones } from './anniversary_milestones.ts';
import { nextReturn, originDateOf } from './special_dates.ts';
import { compareSpecialDays, type SpecialDayEntry } from './special_day_entry.ts';

export interface AnniversaryEntry extends SpecialDayEntry {
  /** Completed on the next date; 0 when unknown and for a milestone. */
  readonly years: number;
  /** The milestone item that falls on the next date. */
  readonly milestone: CalendarEvent | null;
}

/** The day from which an anniversary counts. Null for other items. */
export function anniversaryOriginDate({ specialData, start }: CalendarEvent): DateTime | null {
  if (specialData?.type !== 'anniversary' || !start) return null;
  return originDateOf(specialData, start) ?? start.date;
}

/** Its first day or the next return from this day on; milestones do not count. */
export function nextAnniversaryDate(item: CalendarEvent, today: DateTime): DateTime | null {
  const { specialData, start } = item;
  const origin = anniversaryOriginDate(item);
  if (!specialData || !start || !origin) return null;
  if (!origin.isBefore(today)) return origin;
  return AnniversaryMilestones.fromItem(item).annual ? nextReturn(specialData, start, today) : null;
}

/** What is over and does not return is counted from its first day. */
export function buildAnniversaryEntry(item: CalendarEvent, today: DateTime): AnniversaryEntry | null {
  const { specialData } = item;
  const origin = anniversaryOriginDate(item);
  if (!specialData || !origin) return null;
  const ownDate = nextAnniversaryDate(item, today);
  const milestone = anniversaryMilestoneItems(item).find(
    ({ start }) => start && !start.isBefore(today) && !ownDate?.isBefore(start),
  );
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
  return items.flatMap(item => buildAnniversaryEntry(item, today) ?? []).sort(compareSpecialDays);
}
