import type { DateTime } from '../../../base/time/date_time.ts';
import { markedTime } from '../../../calendar_core/typed_dates/time_rules.ts';
import { isContextDependent } from '../../conversation/is_context_dependent.ts';
import { readClause, readWish } from '../../understanding/wishes.ts';
import { readOrdinal } from '../../words/ordinals.ts';
import { politeEnd } from '../../words/polite.ts';
import type { Question } from '../question.ts';

/** Only a time, for what was just spoken of: 十点吧. */
const onlyTime = new RegExp(`^[就那改]*${markedTime}(?:${politeEnd}|可以|就行|好了)*$`);

export function isOnlyTime(text: string): boolean {
  return onlyTime.test(text);
}

const choice = new RegExp(
  `^(?:[选按就那]*(?:第?[一二三四五\\d][个条项]?|最后一?个)|[^,改删推取提加]{1,12}[那这][个条场项])${politeEnd}*$`,
);

/** Whether a text only says which item is meant, out of those that were shown: 第二个, 合同那个. */
export function isChoice(text: string): boolean {
  return isContextDependent(text) && choice.test(text);
}

/** The question before a choice, which has said what is to become of the item. Other questions stay as they are. */
export function beforeChoice(question: Question): Question {
  const last = question.earlier.at(-1);
  return last !== undefined && isChoice(question.text) ? { ...question, typed: last, text: last } : question;
}

/** Splits a change into what it is about and what that is to be: 把周五的会推迟到下周一 is about Friday. */
export function readTarget(
  text: string,
  now: DateTime,
): { readonly about: string; readonly target?: string } {
  if (isOnlyTime(text)) return { about: '', target: text };
  const { about = text, value, kind, verb } = readWish(readClause(text), now) ?? {};
  return value && (verb || kind === 'place') ? { about, target: value } : { about };
}

/** The item that a text names by its place in what was shown: 第二个, 最后一条, 2. */
export function chosenByNumber<Item>(text: string, items: readonly Item[]): Item | undefined {
  return readOrdinal(text.replace(/^[选按就]*(?=\d$)/, '第'))?.in(items);
}
