import type { DateTime } from '../../base/time/date_time.ts';
import { nearDayWords } from '../../calendar_core/days/relative_day_word.ts';
import { clockText } from '../../events/texts/item_time_text.ts';

const dayWords: Readonly<Record<number, string>> = { ...nearDayWords, [-2]: '前天' };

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
  const year = start.year === today.year ? '' : `${start.year}年`;
  const day = dayWords[days] ?? `${year}${start.month}月${start.day}日`;
  if (allDay) return day;
  return timeOnlyToday && days === 0 ? clockText(start) : `${day} ${clockText(start)}`;
}
