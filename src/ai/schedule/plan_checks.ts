/*
 * Sorts proposed events into kept and rejected ones and words the result as Markdown. Events are
 * taken in order of their start and checked for missing times, an end that is not after the start,
 * hours too early or late, and clashes with the calendar or with what was kept so far. The first
 * check that fails gives the reason. A kept event outside the usual hours is also listed as
 * warned.
 */
import type { DateTime } from '../../base/time/date_time.ts';
import { microsPerMinute } from '../../base/time/duration.ts';
import { clockText } from '../../calendar_core/days/date_texts.ts';
import { itemOverlapsRange, type ShownSpan } from '../../events/range/item_days.ts';
import { plainMarkdown } from '../records/plain_markdown.ts';
import type { BusyTimes } from './busy_times.ts';
import { isNightRequest, learnPlanningWindow, minuteOfDay } from './plan_times.ts';
import type { PlannedEvent, RejectedSuggestion } from './planned_events.ts';

export interface PlanCheckResult {
  readonly kept: readonly PlannedEvent[];
  readonly rejected: readonly RejectedSuggestion[];
  /** Events that are kept, but at an hour at which the user may not want them. */
  readonly warned: readonly RejectedSuggestion[];
}

/**
 * Minutes of the day: 06:00 and 23:30.
 */
const [morning, lateNight] = [6 * 60, 23 * 60 + 30];

/** Checks what the service proposes: against the calendar, the rest of the plan and the usual hours. */
export function checkPlanSuggestions(
  suggestions: readonly PlannedEvent[],
  busy: BusyTimes,
  input: string,
): PlanCheckResult {
  const kept: (PlannedEvent & ShownSpan)[] = [];
  const rejected: RejectedSuggestion[] = [];
  const warned: RejectedSuggestion[] = [];
  const window = learnPlanningWindow(busy);
  const isAnyHour = isNightRequest(input);
  const startOf = ({ start }: PlannedEvent) => start?.reading ?? 0;
  // The order decides which of two clashing proposals stays: 14:00-15:00 is kept and 14:30-15:30
  // rejected, whichever was written first.
  for (const suggestion of suggestions.toSorted((a, b) => startOf(a) - startOf(b))) {
    const { start, end, allDay } = suggestion;
    const reject = (reason: string, other?: { readonly title: string }) =>
      rejected.push({ suggestion, reason, ...(other && { otherTitle: other.title }) });
    if (!start || !end) {
      reject('缺少开始或结束时间');
      continue;
    }
    // An event for the whole day may end on its first day.
    if (allDay ? end.isBefore(start) : !end.isAfter(start)) {
      reject('结束时间早于或等于开始时间');
      continue;
    }
    const from = minuteOfDay(start);
    // Counted on from the start, so that an end past midnight stays late: 23:00-01:00 gives 1380 +
    // 120 = 1500, while the clock time of the end would be 60.
    const until = from + Math.trunc(end.since(start) / microsPerMinute);
    const mindsHours = !allDay && !isAnyHour;
    if (mindsHours && (from < morning || until > lateNight)) {
      reject('时间过早或过晚，缺少明确的凌晨/深夜安排指令');
      continue;
    }
    // Events for the whole day clash with nothing, whether proposed or present.
    const collidesWith = (other: ShownSpan) =>
      !allDay && !other.allDay && itemOverlapsRange(other, start, end, { wholeMinute: true });
    const present = busy.find(collidesWith);
    // Rejected proposals take up no time for later ones.
    const planned = kept.find(collidesWith);
    if (present) reject('与现有日程冲突', present);
    else if (planned) reject('与本次规划中的其它建议冲突', planned);
    else {
      kept.push({ ...suggestion, start, end });
      const reason = window.isLearned ? '超出你近期常用的安排时段' : '超出默认的白天安排时段';
      if (mindsHours && (from < window.start || until > window.end)) warned.push({ suggestion, reason });
    }
  }
  return { kept, rejected, warned };
}

/** Describes what was left out, and what the user should look at. Empty when all is well. */
export function describePlanCheckReport({
  rejected,
  warned,
}: Pick<PlanCheckResult, 'rejected' | 'warned'>): string {
  // Gives a list to spread, so that an empty section leaves no blank lines. Eight rejected events
  // with a `most` of 6 become six lines and one that counts the other 2.
  const section = (title: string, list: readonly RejectedSuggestion[], most: number, others: string) =>
    list.length === 0
      ? []
      : [
          [
            title,
            ...list.slice(0, most).map(lineOf),
            ...(list.length > most ? [`- 其余 ${list.length - most} ${others}`] : []),
          ].join('\n'),
        ];
  return [
    ...section('### 已自动过滤的建议', rejected, 6, '条也已自动过滤。'),
    ...section('### 时间偏好提醒', warned, 4, '条也建议你再确认一下。'),
  ].join('\n\n');
}

/** Writes a line like - 09:00~10:30 写周报，与现有日程冲突：周会. */
function lineOf({ suggestion, reason, otherTitle }: RejectedSuggestion): string {
  const { start, end, title } = suggestion;
  const time = (moment: DateTime | null) => (moment ? clockText(moment) : '--:--');
  const other = otherTitle?.trim() ? `：${plainMarkdown(otherTitle.trim())}` : '';
  return `- ${time(start)}~${time(end)} ${title}，${reason}${other}`;
}
