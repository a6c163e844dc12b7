import type { DateTime } from '../../base/time/date_time.ts';
import { clockText, nearDateText } from '../../calendar_core/days/date_texts.ts';
import { nearDayWord } from '../../calendar_core/days/relative_day_word.ts';

interface LabelOptions {
  readonly today: DateTime;
  readonly allDay: boolean;
  /** For lists in which everything is due today. */
  readonly timeOnlyToday?: boolean | undefined;
}

/** When a todo is due, on the device's clock: 今天, 明天 09:05, 3月10日. */
export function todoDateLabel(
  start: DateTime | null,
  { today, allDay, timeOnlyToday = false }: LabelOptions,
): string {
  if (!start) return '';
  const days = start.daysSince(today);
  const day = nearDayWord(days, -2) ?? nearDateText(start, today);
  if (allDay) return day;
  return timeOnlyToday && days === 0 ? clockText(start) : `${day} ${clockText(start)}`;
}
