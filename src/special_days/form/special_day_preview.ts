import type { DateTime } from '../../base/time/date_time.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { buildAnniversaryEntry } from '../../events/special_days/anniversaries.ts';
import { AnniversaryMilestones } from '../../events/special_days/anniversary_milestones.ts';
import { buildBirthdayEntry } from '../../events/special_days/birthdays.ts';
import { describeRecurrenceRule } from '../../events/texts/repeat_text.ts';
import { pickedDateLabel } from './special_date_captions.ts';
import type { SpecialDayFields } from './special_day_fields.ts';

/** The text beside the date in the form, which says what is next; null when there is nothing to say. */
export function specialDayPreviewText(event: CalendarEvent, today: DateTime): string | null {
  const { specialData: data, start, recurrence } = event;
  if (!data || !start) return null;
  if (data.type === 'birthday') {
    const age = buildBirthdayEntry(event, today)?.zhouSui ?? 0;
    return age > 0 ? `下次将满 ${age} 岁` : null;
  }
  if (data.type === 'anniversary') {
    if (!AnniversaryMilestones.fromItem(event).annual || start.isAfter(today)) return null;
    const withoutMilestones = event.copyWith({ specialData: data.copyWith({ anniversary: null }) });
    const years = buildAnniversaryEntry(withoutMilestones, today)?.years ?? 0;
    return years > 0 ? `下次第 ${years} 周年` : null;
  }
  if (recurrence) return null;
  const days = start.daysSince(today);
  if (days === 0) return '就是今天！';
  return days < 0 ? `已经 ${-days} 天` : `还有 ${days} 天`;
}

/**
 * The date of a countdown and how it repeats: 从2027年1月1日起 · 每周五. `event` is null while there is no date, or none that
 * exists.
 */
export function countdownCaption(
  { date, repeat }: Pick<SpecialDayFields, 'date' | 'repeat'>,
  event: CalendarEvent | null,
): string {
  if (!date) return repeat.choice === 'single' ? '选择目标日期' : '选择开始日期';
  if (!event?.recurrence) return pickedDateLabel(date);
  const from = repeat.choice === 'yearly' ? `${date.year}年` : pickedDateLabel(date);
  return `从${from}起 · ${describeRecurrenceRule(event.recurrence, event)}`;
}
