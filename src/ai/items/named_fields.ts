import type { JsonObject } from '../../base/text/json_object.ts';
import { textForm } from '../../base/text/stored_values.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import type { ActionRequest } from '../conversation/action_request.ts';

const when =
  /[\d一二两三四五六七八九十半几][点号日天周月年个:：]|\d{3,}|[今明后昨]|周|星期|礼拜|[早晚上中下]|时间|推|提前|延|小时|分钟|全天|整天/;
/** Words that ask for a change of each field. */
const words: Readonly<Record<string, RegExp>> = {
  title: /标题|题目|名[字称]?|叫/,
  location: /地[点址方]|位置/,
  description: /备注|描述|说明|[写记附]上/,
  start: when,
  end: when,
  shift_minutes: when,
  allDay: when,
  recurrence: /每|重复|循环|工作日/,
  reminders: /提醒|[叫喊]我|闹钟|响/,
  priority: /优先|重要|要紧|[紧着]急/,
  is_completed: /完成|[完好成]了|搞定|了[吧啊呀。.!！]*$|打勾|[没未]/,
};
const texts = /^(?:title|location|description)$/;

/** Keeps the fields that somebody has named: whoever answers may fill in more than was asked for. */
export function namedFields(
  fields: JsonObject,
  item: AgendaItem,
  { question, context }: ActionRequest,
): JsonObject {
  const asked = question.replace(item.title, '');
  const said = plain([question, ...context.recentTurns.map(({ content }) => content)].join('\n'));
  const isSaid = (value: unknown) => said.includes(plain(textForm(value) ?? ''));
  const named = Object.entries(fields).filter(
    ([name, value]) =>
      value !== null && (words[name]?.test(asked) || (texts.test(name) && value !== '' && isSaid(value))),
  );
  const { description, ...others } = Object.fromEntries(named);
  return description === undefined
    ? others
    : { ...others, description: withNote(item, textForm(description) ?? '', asked) };
}

/** Adds a text to the notes of an item, unless it is to take their place. */
function withNote({ description }: AgendaItem, text: string, asked: string): string {
  const isInstead = /(?:备注|描述|说明).{0,6}[改换][成为]|重写/.test(asked);
  const isKept = description && text !== '' && !text.includes(description) && !isInstead;
  return isKept ? `${description}\n${text}` : text;
}

function plain(text: string): string {
  return text.toLowerCase().replace(/[\s,，。:：“”"「」]/g, '');
}
