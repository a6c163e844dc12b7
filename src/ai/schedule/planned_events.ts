import type { JsonObject } from '../../base/text/json_object.ts';
import { textForm } from '../../base/text/stored_values.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { clockText } from '../../calendar_core/days/date_texts.ts';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { eventFromDraft, readAiTime } from '../items/read_drafts.ts';
import { parseObject } from '../items/schedule_drafts.ts';

/** An event that the service proposes. Its times may be missing or wrong. */
export interface PlannedEvent {
  readonly title: string;
  readonly start: DateTime | null;
  readonly end: DateTime | null;
  readonly allDay: boolean;
  readonly event: CalendarEvent;
}

export interface RejectedSuggestion {
  readonly suggestion: PlannedEvent;
  readonly reason: string;
  /** Title of the item with which the suggestion collides. */
  readonly otherTitle?: string;
}

export interface Plan {
  readonly events: readonly PlannedEvent[];
  /** Id of the calendar that the service proposes, or empty. */
  readonly suggestCategoryId: string;
}

/** Reads the complete objects of an answer that has one in each line. */
export function readObjectLines(answer: string): readonly JsonObject[] {
  const lines = answer.split('\n').map(parseObject);
  return lines.filter(object => object !== null);
}

export function readPlan(answer: string): Plan {
  const lines = readObjectLines(answer);
  return {
    events: lines.map(readPlannedEvent),
    suggestCategoryId: textForm(lines.at(-1)?.suggestCategoryId) ?? '',
  };
}

function readPlannedEvent(draft: JsonObject): PlannedEvent {
  const event = eventFromDraft(draft) ?? new CalendarEvent({ title: textForm(draft.title) ?? '' });
  const { title, allDay } = event;
  const start = readAiTime(draft.start);
  return { title, allDay, start, end: readAiTime(draft.end) ?? (allDay ? start : null), event };
}

/** Lists the events in Markdown, below their days and in the order of the answer. */
export function planText(events: readonly PlannedEvent[]): string {
  let lastDay = '';
  return events
    .map(({ title, start, end, allDay, event }) => {
      const day = start?.formatDateKey() ?? lastDay;
      const heading = start && day !== lastDay ? `\n### ${day} ${weekdayLabel(start.weekday, '星期')}\n` : '';
      lastDay = day;
      const time = allDay ? '全天' : [start, end].map(moment => (moment ? clockText(moment) : '')).join('~');
      const description = event.description?.trim();
      return `${heading}- **${time}** ${title}${description ? `（${description}）` : ''}\n`;
    })
    .join('');
}
