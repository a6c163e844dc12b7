import type { JsonObject } from '../../../base/text/json_object.ts';
import { isSet, textForm } from '../../../base/text/stored_values.ts';
import { DateTime } from '../../../base/time/date_time.ts';
import { meantText } from '../../words/meant_text.ts';
import { sentObjects } from '../sent_data.ts';

/** An event or todo as the app has sent it, with the times of the user's clock. */
export interface SentItem {
  readonly id: string;
  readonly title: string;
  /** The title, with its words brought to one form as in questions. */
  readonly name: string;
  readonly start: DateTime | null;
  readonly end: DateTime | null;
  readonly allDay: boolean;
  readonly isTodo: boolean;
  readonly isDone: boolean;
  readonly priority: string;
}

export function readSentItems(list: unknown): readonly SentItem[] {
  return sentObjects(list).map(readSentItem);
}

export function readSentItem(fields: JsonObject): SentItem {
  const title = textForm(fields.title) ?? '';
  const kind = textForm(fields.special_type) ?? '';
  const start = readMoment(fields.start ?? fields.due_date);
  return {
    id: textForm(fields.id) ?? '',
    title,
    // A special day is called by its kind, too: 妈妈 is 妈妈的生日.
    name: meantText(title.includes(kind) ? title : title + kind),
    start,
    end: readMoment(fields.end) ?? start,
    allDay: isSet(fields.allDay),
    isTodo:
      ['is_completed', 'isCompleted', 'priority'].some(name => name in fields) || fields.type === 'todo',
    isDone: isSet(fields.is_completed ?? fields.isCompleted),
    priority: textForm(fields.priority) ?? '',
  };
}

export function isOverdue({ start, isDone }: SentItem, now: DateTime): boolean {
  return !isDone && (start?.isBefore(now.date) ?? false);
}

function readMoment(value: unknown): DateTime | null {
  return DateTime.parse(String(value ?? '').slice(0, 19));
}
