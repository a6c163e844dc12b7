import { extractJsonBlock } from '../../ai_client/extract_json_block.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { textForm } from '../../base/text/stored_values.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { clockText } from '../../calendar_core/days/date_texts.ts';
import { excerptText } from '../../calendar_ui/day/found_text.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { deadlineNoticeEvent, moveDraftsToDeadline } from './deadline_notice.ts';
import { eventFromDraft } from './read_drafts.ts';

/** The items that the service has found in a text, as it describes them. */
interface ScheduleDrafts {
  readonly events: readonly JsonObject[];
  readonly todos: readonly JsonObject[];
}

const mostStreamed = 201;

/** Reads the complete events of an answer that is still being written. */
export function collectStreamedEvents(answer: string): readonly JsonObject[] {
  const list = /"events"[^[]*\[/.exec(answer);
  if (!list) return [];
  const found = new Map<string, JsonObject>();
  // Texts are matched whole, since a brace within one does not count.
  const marks = /"(?:\\.|[^"\\])*"|[{}[\]]/g;
  marks.lastIndex = list.index + list[0].length;
  let begins: number[] = [];
  for (let mark = marks.exec(answer); mark && found.size < mostStreamed; mark = marks.exec(answer)) {
    const [text] = mark;
    if (text === '{' || text === '[') begins = [...begins, mark.index];
    if (text !== '}' && text !== ']') continue;
    const begin = begins.pop();
    if (begin === undefined) break;
    const event = begins.length === 0 ? parseObject(answer.slice(begin, marks.lastIndex)) : null;
    if (event) found.set(JSON.stringify(event), event);
  }
  return [...found.values()];
}

export function decodeAnswerObject(answer: string): JsonObject | null {
  const whole = answer.slice(answer.indexOf('{'), answer.lastIndexOf('}') + 1);
  return parseObject(extractJsonBlock(answer)) ?? parseObject(whole);
}

export function draftsFromExtractAnswer(answer: string, input: string, today: DateTime): ScheduleDrafts {
  const streamed = collectStreamedEvents(answer);
  const decoded = decodeAnswerObject(answer);
  const whole = objectsOf(decoded?.events);
  const events = moveDraftsToDeadline(whole.length > 0 ? whole : streamed, input, today);
  const todos = moveDraftsToDeadline(objectsOf(decoded?.todos), input, today);
  return events.length + todos.length > 0 ? { events, todos } : { events: deadlineNoticeEvent(input), todos };
}

/** The proposed events as Markdown, a line for each one that has a name. */
export function draftEventsText(drafts: readonly JsonObject[]): string {
  const named = drafts.filter(({ title }) => textForm(title)?.trim());
  return named
    .flatMap(draft => eventFromDraft(draft) ?? [])
    .map(draftEventLine)
    .join('\n');
}

/**
 * Writes an event like "- **2026-03-01** 09:00~10:30 周会（带电脑）". Its description is cut, since it may be a whole notice.
 */
export function draftEventLine({ title, description, start, end, allDay }: CalendarEvent): string {
  const day = start && `**${start.formatDateKey()}** `;
  const time = start && end && !allDay && `${clockText(start)}~${clockText(end)} `;
  return `- ${day || ''}${time || ''}${title}${description ? `（${excerptText(description)}）` : ''}`;
}

export function draftCountText(count: number, isTodo: boolean): string {
  return `我整理出了${count}条${isTodo ? '待办' : '日程'}`;
}

function objectsOf(value: unknown): readonly JsonObject[] {
  return Array.isArray(value) ? value.filter(isJsonObject) : [];
}

/** Reads an object of JSON. Null for anything else, or when it is not complete yet. */
export function parseObject(text: string): JsonObject | null {
  try {
    const value: unknown = JSON.parse(text);
    return isJsonObject(value) ? value : null;
  } catch {
    return null;
  }
}
