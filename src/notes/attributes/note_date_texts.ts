import type { DateTime } from '../../base/time/date_time.ts';
import { dateText, monthDayText } from '../../calendar_core/days/date_texts.ts';
import { nearDayWord } from '../../calendar_core/days/relative_day_word.ts';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';
import { LunarDate } from '../../calendar_core/lunar/lunar_date.ts';
import type { Note } from '../store/note.ts';

/** The day of a note in short, such as 今天 or 3月4日. Empty for a note without a day. */
export function noteDateLabel({ date }: Note, today: DateTime): string {
  if (!date) return '';
  return nearDayWord(date.epochDay - today.epochDay, -1, 1) ?? monthDayText(date);
}

/** A day such as 2024年3月4日 农历正月廿四 周一. */
export function noteFullDateText(date: DateTime): string {
  const lunarDay = LunarDate.fromSolar(date)?.monthDayText;
  const lunarText = lunarDay ? ` 农历${lunarDay}` : '';
  return `${dateText(date)}${lunarText} ${weekdayLabel(date.weekday, '周')}`;
}
