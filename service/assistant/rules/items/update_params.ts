/*
 * Turns a sentence that asks for changes into the fields that change. The sentence is cut at
 * commas and semicolons, and each part is read against the item as the parts before it have left
 * it, starting from the event that was sent. A single part that is not understood for sure gives
 * up the whole sentence, so that no half of a change is carried out.
 */
import { type ItemNow, newFields } from '../../../../src/ai/understanding/new_fields.ts';
import { readClause, readWish } from '../../../../src/ai/understanding/wishes.ts';
import type { JsonObject } from '../../../../src/base/text/json_object.ts';
import { textForm } from '../../../../src/base/text/stored_values.ts';
import { DateTime } from '../../../../src/base/time/date_time.ts';
import type { Question } from '../question.ts';
import { sentList, sentObject } from '../sent_data.ts';
import { beforeChoice } from './change_words.ts';
import { readSentItem } from './sent_items.ts';

/** The changed fields of an item: all that the sentence says, or nothing. */
export function updateParams(asked: Question, { originalEvent }: JsonObject): object | undefined {
  const { typed, now } = beforeChoice(asked);
  const sent = sentObject(originalEvent);
  let item: ItemNow = {
    ...readSentItem(sent),
    description: textForm(sent.description) ?? '',
    location: textForm(sent.location) ?? '',
    reminders: sentList(sent.reminders),
  };
  const event: Record<string, unknown> = {};
  // 取消，改成周日 is one change.
  for (const part of typed.replace(/取消了?[,，](?=[改换挪])/, '').split(/[,，;；]/)) {
    const wish = readWish(readClause(part), now);
    const found = wish && newFields(wish, item, now);
    // A field that two parts both set counts as a contradiction: neither wins, and the whole
    // answer is undefined.
    if (!found?.isSure || Object.keys(found.fields).some(name => name in event)) return undefined;
    Object.assign(event, found.fields);
    item = withFields(item, found.fields);
  }
  return { event };
}

/** The next part of the sentence counts from there. */
function withFields(item: ItemNow, { start, end, allDay }: JsonObject): ItemNow {
  const [from, until] = [start, end].map(time => DateTime.parse(String(time ?? '')));
  // With only a new start the end moves along: an item from 9:00 to 10:30 that is put at 14:00
  // ends at 15:30.
  const length = item.start && item.end ? item.end.since(item.start) : 0;
  return {
    ...item,
    start: from ?? item.start,
    end: until ?? from?.add(length) ?? item.end,
    allDay: typeof allDay === 'boolean' ? allDay : item.allDay,
  };
}
