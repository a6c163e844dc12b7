import type { JsonObject } from '../../../base/text/json_object.ts';
import { corrected } from '../../words/meant_text.ts';
import { readReminders, reminderAt, usualMorning } from '../../words/said_reminders.ts';
import { isTable } from '../../words/tables.ts';
import type { Question } from '../question.ts';
import { sentObjects } from '../sent_data.ts';
import { draftFields } from './draft_fields.ts';
import { readLines } from './list_drafts.ts';
import { readNotice } from './notice.ts';
import { asksToRing, type SaidItem } from './sentence_drafts.ts';
import { wrappedText } from './wrapped_text.ts';

/** Finds the events and todos of a sentence, a list or a notice. */
export function extractSchedule({ typed, now }: Question, { calendarCategories }: JsonObject): object {
  const text = corrected(wrappedText(typed), mostPasted);
  // The app itself names what ends, and puts it on its last day. Tables cannot be read.
  if (expiry.test(text) || isTable(text, now)) return { events: [], todos: [] };
  const category = sentObjects(calendarCategories).find(({ name }) => text.includes(`${name}日历`));
  const notice = readNotice(text, now);
  const drafts = notice ? [{ ...notice, words: [text], source: text, details: text }] : readLines(text, now);
  const read = drafts.map(draft => {
    const isTodo = isTodoMeant(draft, text);
    return { isTodo, fields: fieldsOf(draft, drafts.length > 1 ? draft.source : text, isTodo) };
  });
  return {
    events: read
      .filter(({ isTodo }) => !isTodo)
      .map(({ fields }) => ({ ...fields, ...(category && { suggestCategoryId: category.id }) })),
    todos: read.filter(({ isTodo }) => isTodo).map(({ fields }) => fields),
  };
}

const mostPasted = 5000;
const expiry = /(?:将于|于)\s*20\d\d\s*[-/.年].{3,24}(?:到期|截止|失效|过期|停用|下线|续费)/;

const errands =
  /^(?:交|还|收|缴|付|充|寄|取|退|买|订|报名|提交|发|续|领)|(?:交|买|还|付|发|写|做|办)(?:了|完|好)$/;
const asksForTodo = /待办|任务|todo/i;

/**
 * Whether a todo is meant. What has a time is an appointment; what is only due on a day, or some day, is to be done.
 */
function isTodoMeant({ said, title, source }: SaidItem, text: string): boolean {
  if (!said.start || asksForTodo.test(text)) return true;
  if (!said.allDay || said.recurrence || /日程|日历/.test(text)) return false;
  return errands.test(title) || /(?<!提)前|截止|^提醒我|记得|别忘|不要忘/.test(source);
}

/** The fields of an item. `words` may ask for its reminder further on: 明天3点开会，提前10分钟提醒我. */
function fieldsOf({ title, said, details, location }: SaidItem, words: string, isTodo: boolean): JsonObject {
  const { allDay, fields, recurrence, specialData } = said;
  // What is due within a period is due on its last day: 国庆前, 这周.
  const start = isTodo && allDay ? said.end : said.start;
  // Nobody has said that something due at a time, as in 5点前交, takes an hour.
  const end = isTodo && !allDay && !fields.has('length') ? start : said.end;
  const usual = reminderAt(allDay ? usualMorning : 0);
  const reminders = asksToRing.test(words) ? (readReminders(words, said) ?? [usual]) : undefined;
  return draftFields({ title, details, location, start, end, allDay, reminders, recurrence, specialData });
}
