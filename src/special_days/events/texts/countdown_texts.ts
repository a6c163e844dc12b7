import type { DateTime } from '../../../base/time/date_time.ts';
import { weekdayLabel } from '../../../calendar_core/days/weeks.ts';
import { LunarDate } from '../../../calendar_core/lunar/lunar_date.ts';
import { lunarDayName, lunarMonthName } from '../../../calendar_core/lunar/lunar_texts.ts';
import { formatCalendarDateLabel, toPickedDate } from '../../../calendar_core/lunar/picked_date.ts';
import type { SpecialDayEntry } from '../../../events/special_days/special_day_entry.ts';
import { describeRecurrenceRule } from '../../../events/texts/repeat_text.ts';
import { specialDayDateCaption } from './special_day_date_caption.ts';
import { infoRows, type SpecialDayCard, type SpecialDayDetail } from './special_day_texts.ts';

export function countdownCard(entry: SpecialDayEntry, today: DateTime): SpecialDayCard {
  const { item, nextDate, daysLeft } = entry;
  const lunar = item.specialData?.isLunar ? LunarDate.fromSolar(nextDate) : null;
  return {
    ...{ item, nextDate, daysLeft },
    captions: [specialDayDateCaption(item, today.year)],
    label: awayLabel(daysLeft),
    badge: lunar ? { top: lunarMonthName(lunar.month), main: lunarDayName(lunar.day) } : undefined,
  };
}

export function countdownDetail({ item, nextDate, daysLeft }: SpecialDayEntry): SpecialDayDetail {
  const { title, recurrence, specialData } = item;
  const isToday = daysLeft === 0;
  const isLunar = !recurrence && specialData?.isLunar === true;
  const date = formatCalendarDateLabel(toPickedDate(nextDate, isLunar));
  const weekday = weekdayLabel(nextDate.weekday, '周');
  return {
    ...{ item, nextDate },
    title: title + (isToday ? '，目标达成！' : ''),
    hero: isToday ? '🎯' : Math.abs(daysLeft),
    badge: awayLabel(daysLeft),
    subtitle: isToday ? '就是今天' : `${date}  ${weekday}`,
    rows: infoRows(
      { icon: 'date', label: recurrence && daysLeft >= 0 ? '下次倒数' : '目标日期', value: date },
      recurrence && { icon: 'repeat', label: '重复方式', value: describeRecurrenceRule(recurrence, item) },
      { icon: 'weekday', label: '那天星期', value: weekday },
    ),
  };
}

function awayLabel(daysLeft: number): string | undefined {
  if (daysLeft === 0) return undefined;
  return daysLeft > 0 ? '还有' : '已经';
}
