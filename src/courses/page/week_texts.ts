import type { DateTime } from '../../base/time/date_time.ts';
import { monthDayText, monthText } from '../../calendar_core/days/date_texts.ts';

/** "9/1" */
function slashedDayText({ month, day }: DateTime): string {
  return `${month}/${day}`;
}

/** The days of a week: "9/1—9/7" */
export function weekRangeText(firstDay: DateTime): string {
  return `${slashedDayText(firstDay)}—${slashedDayText(firstDay.addDays(6))}`;
}

/** The number of a week, "第 3 周", or where it begins when it is no teaching week. */
export function weekLabel(number: number | null, firstDay: DateTime): string {
  return number === null ? slashedDayText(firstDay) : `第 ${number} 周`;
}

/** The title of a week, for more and more room. */
export function weekTitles(number: number | null, firstDay: DateTime): readonly [string, string, string] {
  if (number === null) return [`${firstDay.month}月`, monthText(firstDay), monthText(firstDay)];
  const label = weekLabel(number, firstDay);
  const days = `${monthDayText(firstDay)}—${monthDayText(firstDay.addDays(6))}`;
  return [label, `${label} · ${weekRangeText(firstDay)}`, `${label} · ${days}`];
}
