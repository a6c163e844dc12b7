import type { DateTime } from '../../base/time/date_time.ts';
import { clockText, monthDayText } from '../../calendar_core/days/date_texts.ts';
import { nearDayWord } from '../../calendar_core/days/relative_day_word.ts';
import { firstDayOfWeek, weekdayLabel } from '../../calendar_core/days/weeks.ts';
import { LunarDate } from '../../calendar_core/lunar/lunar_date.ts';
import type { ItemDates } from '../../form_parts/date_section/item_dates.ts';

const weekWords: Readonly<Record<number, string>> = { [-1]: '上周', 0: '周', 1: '下周' };

/** When a todo begins, as short as people say it: 明天 20:00, 下周三, 12月5日 09:05. */
export function todoTimeLabel({ start, allDay, specialData }: ItemDates, today: DateTime): string {
  if (!start) return '';
  const lunarDay = specialData?.isLunar ? LunarDate.fromSolar(start) : null;
  const day = lunarDay ? `农历${lunarDay.monthDayText}` : dayLabel(start, today);
  return allDay ? day : `${day} ${clockText(start)}`;
}

function dayLabel(day: DateTime, today: DateTime): string {
  const word = nearDayWord(day.daysSince(today), -2);
  if (word) return word;
  // Whatever day the calendar's weeks begin with, 下周日 is the last day of the next one.
  const weeks = firstDayOfWeek(day, 1).daysSince(firstDayOfWeek(today, 1)) / 7;
  const week = weekWords[weeks];
  return week ? weekdayLabel(day.weekday, week) : monthDayText(day);
}
