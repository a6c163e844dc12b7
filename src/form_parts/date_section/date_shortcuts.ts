import type { DateTime } from '../../base/time/date_time.ts';
import { relativeDayWord } from '../../calendar_core/days/relative_day_word.ts';
import { firstDayOfWeek } from '../../calendar_core/days/weeks.ts';

export interface DateShortcut {
  readonly label: string;
  readonly date: DateTime;
}

/** The days that people mean most often. The weekend and Monday are those to come: seen on a Saturday, a week away. */
export function dateShortcuts(today: DateTime): readonly DateShortcut[] {
  return [
    ...[0, 1, 2].map(days => ({ label: relativeDayWord(days), date: today.addDays(days) })),
    { label: '本周末', date: firstDayOfWeek(today, 6).addDays(7) },
    { label: '下周一', date: firstDayOfWeek(today, 1).addDays(7) },
    { label: '两周后', date: today.addDays(14) },
  ];
}
