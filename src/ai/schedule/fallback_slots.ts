/*
 * Offers up to three free times in place of a plan that could not be kept. It takes the length
 * from the rejected suggestions and the hours from the request or the calendar, then goes through
 * the free spans of seven days, beginning today.
 */
import type { DateTime } from '../../base/time/date_time.ts';
import { microsPerMinute } from '../../base/time/duration.ts';
import { clockText } from '../../calendar_core/days/date_texts.ts';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';
import { freeSpans } from '../rules/schedule/busy_times.ts';
import type { BusyTimes } from './busy_times.ts';
import { isNightRequest, learnPlanningWindow } from './plan_times.ts';
import type { RejectedSuggestion } from './planned_events.ts';

/**
 * Minutes of the day: 06:00 to 23:30.
 */
const nightWindow = { start: 6 * 60, end: 23 * 60 + 30 };
const [mostSlots, daysAhead] = [3, 7];

interface FallbackNeeds {
  readonly input: string;
  readonly now: DateTime;
  readonly busy: BusyTimes;
  readonly rejected: readonly RejectedSuggestion[];
}

/** Names free times for what could not be planned. Empty when the week is full. */
export function describeFallbackSlots({ input, now, busy, rejected }: FallbackNeeds): string {
  const window = isNightRequest(input) ? nightWindow : learnPlanningWindow(busy);
  const length = usualLength(rejected) * microsPerMinute;
  // The next half hour after now: 20:10 becomes 20:30, and 20:30 becomes 21:00, as minute 60 runs
  // into the next hour.
  const earliest = now.with({ minute: now.minute < 30 ? 30 : 60, second: 0, millisecond: 0, microsecond: 0 });
  const slots = Array.from({ length: daysAhead }, (_, days) => now.date.addDays(days)).flatMap(day => {
    const [opens, end] = [day.with({ minute: window.start }), day.with({ minute: window.end })];
    const free = freeSpans({ start: opens.isAfter(earliest) ? opens : earliest, end }, busy);
    // A free span gives one offer, at its beginning, however long it is.
    return free.filter(span => span.end.since(span.start) >= length).map(({ start }) => start);
  });
  if (slots.length === 0) return '';
  return [
    '### 可直接尝试的空档',
    '- 这次没有保留下可导入的安排，我先按本地空闲时间给你找了几个候选：',
    ...slots.slice(0, mostSlots).map(start => `- ${slotText(start, start.add(length))}`),
  ].join('\n');
}

/** The usual length of what was to be planned, in minutes. */
function usualLength(rejected: readonly RejectedSuggestion[]): number {
  // Takes the middle length, or the longer of two: 45 and 90 minutes give 90. Lengths under 30
  // minutes or over 8 hours do not count, and with none left it is 60.
  const lengths = rejected
    .flatMap(({ suggestion: { start, end } }) =>
      start && end ? Math.trunc(end.since(start) / microsPerMinute) : [],
    )
    .filter(minutes => minutes >= 30 && minutes <= 8 * 60)
    .sort((a, b) => a - b);
  return lengths[Math.floor(lengths.length / 2)] ?? 60;
}

/** Writes a time like 01-07 星期四 09:00~10:00. */
function slotText(start: DateTime, end: DateTime): string {
  // Cuts off the year and its dash, five characters: 2027-01-08 becomes 01-08.
  const day = start.formatDateKey().slice('2027-'.length);
  return `${day} ${weekdayLabel(start.weekday, '星期')} ${clockText(start)}~${clockText(end)}`;
}
