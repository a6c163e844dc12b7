import type { JsonObject } from '../../base/text/json_object.ts';
import { usualForms } from '../../calendar_core/typed_dates/plain_text.ts';
import { someAmount } from '../../calendar_core/typed_dates/units_of_time.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import type { AiChatSession } from '../conversation/ai_chat_session.ts';
import { findItemById } from '../conversation/candidate_items.ts';
import { oneDayOf } from '../items/meant_item.ts';
import { openChange, openProposal } from '../items/open_proposal.ts';
import { readAiTime } from '../items/read_drafts.ts';
import { readSpans } from '../words/named_spans.ts';
import { endOfPlace } from '../words/places.ts';
import { readSaidDates } from '../words/said_dates.ts';
import { withoutSpans } from '../words/without_spans.ts';
import { itemsTitled } from './find_meant.ts';
import { bringsForward, leavesHourOpen, newFields } from './new_fields.ts';
import { type ChatPlace, questionBefore, shownAlone } from './spoken_of.ts';
import { readClause, readWish, type Wish } from './wishes.ts';

/** Orders, as they stand behind the name of the item. There is no room for a word that asks, tells or doubts. */
const orders: readonly (readonly [Wish['kind'], string])[] = [
  ['place', `的?地点[改换][到成](?<value>[^吗呢吧了是不没哪那谁什怎说,?]*${endOfPlace})`],
  ['remind', `(?<value>提前${someAmount}提醒我|不用提醒我?了?)`],
  ['shift', `再?(?<value>(?:推迟|延后|提前|往[前后][推延挪])${someAmount})`],
  ['move', '(?:改|换|挪|调|(?<later>推迟|延后)|提前)[到成](?<value>.+?)'],
  ['done', '完成了'],
];
const patterns = orders.map(
  ([kind, words]) =>
    [kind, new RegExp(`^(?:请|麻烦你?|帮我)*把?(?<title>.*?)${words}(?:吧|谢谢)?[.。!！]*$`)] as const,
);

/** Whether a text may be a plain order, whatever items there are. */
export function soundsLikeOrder(typed: string): boolean {
  const text = usualForms(typed.trim());
  return patterns.some(([, pattern]) => pattern.test(text));
}

interface Said extends ChatPlace {
  readonly chat: AiChatSession;
}

export interface PlainOrder {
  readonly item: AgendaItem;
  readonly fields: JsonObject;
}

/**
 * Reads an order that is carried out at once: the whole sentence orders a change of one item, which it names by its
 * whole title. Null for anything else, which the user sees before it is stored.
 */
export function readPlainOrder(typed: string, place: Said): PlainOrder | null {
  const text = usualForms(typed.trim());
  for (const [kind, pattern] of patterns) {
    const { title = '', value = '', later } = pattern.exec(text)?.groups ?? {};
    const isSaid = pattern.test(text) && !(kind === 'shift' && title === '' && ringsAnew(value, place));
    const item = isSaid ? itemMeant(title, place) : null;
    if (!item) continue;
    const wish = { kind, about: title, value };
    const fields = isClear(wish, item, place) ? newFields(wish, item, place.now) : null;
    // 推迟 must not bring an item forward unseen, as 聚餐推迟到下周三 may.
    const isPlain = fields && isAhead(fields, place) && !(later && bringsForward(item, fields));
    return isPlain ? { item, fields } : null;
  }
  return null;
}

/** Whether 提前 is still about a reminder: 提前两小时, after 提前一小时提醒我, moves nothing. */
function ringsAnew(value: string, place: Said): boolean {
  const before = questionBefore(place)?.content;
  const wish = before?.kind === 'text' ? readWish(readClause(before.text), place.now) : null;
  return wish?.kind === 'remind' && value.startsWith('提前');
}

function itemMeant(words: string, place: Said): AgendaItem | null {
  const { services, chat, now } = place;
  const [day] = readSpans(words, now.date);
  const isOfDay = day?.start === 0 && words.charAt(day.end) === '的';
  const title = isOfDay ? words.slice(day.end + 1) : words.replace(/^它$/, '');
  const proposed = openProposal(services, chat, title !== '')?.items ?? [];
  if (proposed.some(item => title === '' || item.title === title)) return null;
  const [item, ...others] =
    title === '' ? shownAlone(place) : itemsTitled(title, place, isOfDay ? [day] : []);
  // A proposed change counts as well: after 改到周六, which is not confirmed yet, 改到五点 is about Saturday.
  const isWaiting = item && openChange(chat)?.newFields[item.id];
  // A lesson is changed in its timetable.
  const isOne = item && others.length === 0 && findItemById(services, item.id) !== null;
  return isOne && !isWaiting ? oneDayOf(services, chat.memory, item) : null;
}

/**
 * Whether nothing of the wish is left open: all words of a new time are understood, and only an item with a day can
 * ring before it.
 */
function isClear({ kind, value }: Wish, item: AgendaItem, { now }: Said): boolean {
  if (kind === 'remind') return item.start !== null;
  if (kind !== 'move') return true;
  // Such words leave open when it is: 周六之前, 三点左右.
  if (/前|左右|[以之]后/.test(value)) return false;
  const { spans, recurrence } = readSaidDates(value, now);
  return recurrence === null && withoutSpans(value, spans) === '' && !leavesHourOpen(value, item);
}

/** Whether the new start is still to come: nobody moves anything into the past. */
function isAhead({ start: said }: JsonObject, { now }: Said): boolean {
  const start = readAiTime(said);
  return !start?.isBefore(start.isMidnight ? now.date : now);
}
