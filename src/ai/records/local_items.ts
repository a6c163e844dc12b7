import type { JsonObject } from '../../base/text/json_object.ts';
import { textForm } from '../../base/text/stored_values.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { monthDayText } from '../../calendar_core/days/date_texts.ts';
import { commonLength } from '../words/common_length.ts';
import { meantText } from '../words/meant_text.ts';

/** A note or a record, read from what the app sends to the service. */
export interface LocalItem {
  readonly id: string;
  readonly title: string;
  /** Title, tag and such, with words brought to one form as in questions. `words` has the text as well. */
  readonly name: string;
  readonly words: string;
  /** The text of a note. */
  readonly text: string;
  readonly date: DateTime | null;
  readonly value: string;
  readonly unit: string;
}

export function readLocalItem(fields: JsonObject): LocalItem {
  const textOf = (name: string) => textForm(fields[name]) ?? '';
  const title = textOf('title') || textOf('name');
  const details = [textOf('tag'), textOf('type'), textOf('desc')].join(' ');
  return {
    id: textOf('id'),
    title,
    name: meantText(`${title} ${details}`),
    words: meantText(`${title} ${details} ${textOf('plain_text')}`),
    text: textOf('plain_text'),
    date: DateTime.parse((textOf('date') || textOf('related_date')).slice(0, 10)),
    value: textOf('value'),
    unit: textOf('unit'),
  };
}

const leastShare = 0.5;

/** The items that have most of the names in their title, else in their text. */
export function itemsNamed(names: readonly string[], items: readonly LocalItem[]): readonly LocalItem[] {
  const length = names.join('').length;
  if (length === 0) return [];
  for (const part of ['name', 'words'] as const) {
    const shares = items.map(
      item => names.reduce((sum, name) => sum + commonLength(name, item[part]), 0) / length,
    );
    const best = Math.max(0, ...shares);
    if (best >= leastShare) return items.filter((_, index) => shares[index] === best);
  }
  return [];
}

const mostNamed = 4;

/** Asks which item is meant. A later 第二条 counts these ids. */
export function askWhich(items: readonly LocalItem[], kind: string): object {
  if (items.length === 0) return { clarification: `没有找到要操作的${kind}，请说出它的标题或日期。` };
  const named = items.slice(0, mostNamed);
  const titles = named.map(({ title, date, value, unit }) => {
    const details = [title, date && monthDayText(date), value + unit];
    return `「${details.filter(Boolean).join(' ')}」`;
  });
  const clarification = `有 ${items.length} 条${kind}符合：${titles.join('、')}。请说明是哪一条。`;
  return { clarification, ids: named.map(({ id }) => id) };
}
