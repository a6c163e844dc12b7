import type { DateTime } from '../../../base/time/date_time.ts';
import { dateText } from '../../../calendar_core/days/date_texts.ts';
import type { CalendarEvent } from '../../../events/model/calendar_event.ts';
import { specialDayName } from '../../../events/model/special_day_title.ts';
import { type AnniversaryEntry, anniversaryOriginDate } from '../../../events/special_days/anniversaries.ts';
import { anniversaryMilestoneItems } from '../../../events/special_days/anniversary_milestone_items.ts';
import { dateWithWeekday, specialDayDateCaption } from './special_day_date_caption.ts';
import { type InfoRow, infoRows, type SpecialDayCard, type SpecialDayDetail } from './special_day_texts.ts';

export function anniversaryCard(entry: AnniversaryEntry, today: DateTime): SpecialDayCard {
  const { item, nextDate, daysLeft, years, milestone } = entry;
  const ofDays = daysLeft === 0 ? '纪念日' : daysLeft > 0 ? '还有' : '已过去';
  return {
    ...{ item, nextDate, daysLeft },
    captions: [
      specialDayDateCaption(item, today.year),
      ...(milestone ? [`下次纪念：${milestoneName(item, milestone)}`] : []),
    ],
    label: milestone ? '天数纪念' : years > 0 ? `${years}周年` : ofDays,
  };
}

/**
 * What there is to read of an anniversary. One that was changed from some day on has several parts, each with the
 * milestones of its own time.
 */
export function anniversaryDetail(
  entry: AnniversaryEntry,
  today: DateTime,
  parts: readonly CalendarEvent[] = [entry.item],
): SpecialDayDetail {
  const { item, nextDate, daysLeft, years, milestone } = entry;
  const caption = specialDayDateCaption(item, today.year);
  const isToday = daysLeft === 0;
  const isOver = daysLeft < 0;
  const origin = anniversaryOriginDate(item);
  const isBefore = !milestone && origin?.isAfter(today) === true;
  const isYearKnown = item.specialData?.hasKnownOriginYear(today.year) ?? false;
  const daysAccompanied = isYearKnown && origin ? today.daysSince(origin) : 0;
  return {
    ...{ item, nextDate },
    title: greetingOf(entry, isBefore),
    hero: isToday ? '🎊' : Math.abs(daysLeft),
    badge: isOver ? '已过去' : isBefore ? '还有' : undefined,
    subtitle: isToday ? '就是今天' : caption,
    rows: infoRows(
      { icon: 'start', label: '起始日期', value: caption },
      daysLeft > 0 && { icon: 'date', label: '下次纪念', value: dateWithWeekday(nextDate) },
      years > 0 && { icon: 'years', label: isToday ? '今年周年' : '届时周年', value: `第 ${years} 周年` },
      daysAccompanied > 0 && { icon: 'elapsed', label: '已陪伴', value: `${daysAccompanied} 天` },
    ),
    milestones: milestoneRows(parts, today),
  };
}

function greetingOf({ item: { title }, daysLeft, years, milestone }: AnniversaryEntry, isBefore: boolean) {
  if (milestone) return milestone.title + (daysLeft === 0 ? ' · 就是今天' : '');
  if (daysLeft < 0) return `${title} · 已过去`;
  const anniversary =
    `${specialDayName(title, 'anniversary')} ${years > 0 ? `${years} 周年` : ''}纪念日`.trim();
  if (daysLeft === 0) return `${anniversary}快乐！`;
  return `距 ${isBefore ? `${title} 起始日` : anniversary}`;
}

/** The milestones: those to come, then those behind, each by how near they are. */
function milestoneRows(parts: readonly CalendarEvent[], today: DateTime): readonly InfoRow[] {
  const milestones = parts.flatMap(part =>
    anniversaryMilestoneItems(part).map(milestone => ({
      label: milestoneName(part, milestone),
      date: milestone.start ?? today,
      days: milestone.start?.daysSince(today) ?? 0,
    })),
  );
  return milestones
    .sort((a, b) => Number(a.days < 0) - Number(b.days < 0) || Math.abs(a.days) - Math.abs(b.days))
    .map(({ label, date, days }) => ({
      icon: days < 0 ? 'reached' : 'start',
      label,
      value: dateText(date) + (days < 0 ? ' · 已过去' : days === 0 ? ' · 今天' : ''),
    }));
}

/** The name of a milestone without the title of its anniversary: 百日（满100天）. */
function milestoneName({ title }: CalendarEvent, milestone: CalendarEvent): string {
  return milestone.title.slice(`${title} · `.length);
}
