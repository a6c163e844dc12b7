import type { JsonObject } from '../../../../src/base/text/json_object.ts';
import type { Question } from '../question.ts';
import { sentObject } from '../sent_data.ts';
import { beforeChoice } from './change_words.ts';
import { readReminders } from './said_reminders.ts';
import { readSentItem } from './sent_items.ts';

export function extractReminderParams(question: Question, { originalEvent }: JsonObject): object | undefined {
  const { text } = beforeChoice(question);
  const reminders = readReminders(text, readSentItem(sentObject(originalEvent)));
  return reminders ? { reminders: reminders.map(reminder => reminder.toJson()) } : undefined;
}
