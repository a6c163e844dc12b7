import { DateTime } from '../../base/time/date_time.ts';
import { compactDateKey } from '../../calendar_core/days/calendar_dates.ts';
import { relativeDayWord } from '../../calendar_core/days/relative_day_word.ts';

/** What small widgets know of an item. */
export interface SummaryEntry {
  readonly title: string;
  readonly year: number;
  readonly month: number;
  readonly day: number;
  /** The last day as the number yyyyMMdd. */
  readonly lastDate: number;
  /** When it ends, in milliseconds since 1970; null for what lasts all day. */
  readonly endMs: number | null;
}

const mostDays = 2;
const mostTitles = 20;

/** The next two days that have any entries: 今天：晨会、午餐  明天：生日 */
export function upcomingSummaryText(
  entries: readonly SummaryEntry[],
  now: DateTime,
  { hidesEnded }: { readonly hidesEnded: boolean },
): string {
  const today = Number(compactDateKey(now));
  const titlesByDay = new Map<string, Set<string>>();
  let count = 0;
  for (const { title, year, month, day, lastDate, endMs } of entries) {
    if (lastDate < today || (hidesEnded && endMs !== null && endMs <= now.instant)) continue;
    const word = relativeDayWord(Math.max(DateTime.wall(year, month, day).daysSince(now), 0));
    const titles = titlesByDay.get(word) ?? new Set();
    if (titles.has(title)) continue;
    count++;
    if (count > mostTitles || (titles.size === 0 && titlesByDay.size === mostDays)) break;
    titlesByDay.set(word, titles.add(title));
  }
  return [...titlesByDay].map(([word, titles]) => `${word}：${[...titles].join('、')}`).join('  ');
}
