import type { DateTime } from '../../../base/time/date_time.ts';
import { parseNumberOrNumeral } from '../../../calendar_core/typed_dates/numerals.ts';
import { isContextDependent } from '../../conversation/is_context_dependent.ts';
import { readClause, readWish } from '../../understanding/wishes.ts';
import type { Question } from '../question.ts';

/** 十点吧: of what was just spoken of. */
const onlyTime =
  /^(?:就|那|改)*(?:早上|上午|中午|下午|晚上)?(?:\d{1,2}|[一二两三四五六七八九十]{1,3})(?:点半?|:\d\d)(?:吧|可以|就行|好了|[。!])*$/;

export function isOnlyTime(text: string): boolean {
  return onlyTime.test(text);
}

const choice =
  /^(?:选|按|就|那)*(?:第?[一二三四五\d](?:个|条|项)?|最后一?个)(?:吧|[。!])*$|^[^,改删推取提加]{1,12}[那这][个条场项](?:吧|[。!])*$/;

/** 第二个, 合同那个: of what was shown for the last question. */
export function isChoice(text: string): boolean {
  return isContextDependent(text) && choice.test(text);
}

/** It only says which one: what is to become of it was said before. */
export function beforeChoice(question: Question): Question {
  const last = question.earlier.at(-1);
  return last !== undefined && isChoice(question.text) ? { ...question, typed: last, text: last } : question;
}

/** What says which thing is meant, and what it is to be: 把周五的会推迟到下周一 is about Friday. */
export function readTarget(
  text: string,
  now: DateTime,
): { readonly about: string; readonly target?: string } {
  if (onlyTime.test(text)) return { about: '', target: text };
  const { about = text, value, kind, verb } = readWish(readClause(text), now) ?? {};
  return value && (verb || kind === 'place') ? { about, target: value } : { about };
}

const chosenPlace =
  /第(?<number>[一二三四五六七八九十\d]+)[个条项]|(?<last>最后一?[个条项])|^(?:选|按|就)*(?<plain>\d)$/;

/** 第二个, 最后一条: of what was shown, in that order. */
export function chosenByNumber<Item>(text: string, items: readonly Item[]): Item | undefined {
  const { number, last, plain } = chosenPlace.exec(text)?.groups ?? {};
  if (last) return items.at(-1);
  const place = parseNumberOrNumeral(number ?? plain ?? '');
  return place ? items[place - 1] : undefined;
}
