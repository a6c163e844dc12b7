/*
 * Turns what a change request says about reminders into a new reminder list for the item in
 * question, or undefined when none were read.
 */
import { readReminders } from '../../../../src/ai/words/said_reminders.ts';
import type { JsonObject } from '../../../../src/base/text/json_object.ts';
import type { Question } from '../question.ts';
import { sentList, sentObject } from '../sent_data.ts';
import { beforeChoice } from './change_words.ts';
import { readSentItem } from './sent_items.ts';

export function extractReminderParams(question: Question, { originalEvent }: JsonObject): object | undefined {
  const { text } = beforeChoice(question);
  const item = sentObject(originalEvent);
  const said = readReminders(text, readSentItem(item))?.map(reminder => reminder.toJson());
  // 再加一个 leaves those that it has.
  const others = /再|多|加/.test(text) ? sentList(item.reminders) : [];
  // An empty reading clears the list, and the item's old reminders go too, even if 加 was said.
  return said && { reminders: said.length > 0 ? [...others, ...said] : [] };
}
