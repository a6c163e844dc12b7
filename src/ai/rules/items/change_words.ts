import { parseNumberOrNumeral } from '../../../calendar_core/typed_dates/numerals.ts';
import { isContextDependent } from '../../conversation/is_context_dependent.ts';
import { withoutReminders } from '../../words/said_reminders.ts';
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

/** Where a change says what it leads to: 把周五的会推迟到下周一 is about Friday. */
const target =
  /(?:改[期回]?|(?<=^把.+)[放排](?=到(?!.*[改推挪换]))|推迟|推|延后?|延期|挪|顺延|换|调整?|提前|移)(?:到|成|为|至|在)(?<rest>.*)$|改回?(?<time>(?:[\d一二两三四五六七八九十]{1,3}[点:号月]|[今明]|后天|周|星期|下|[早晚]|[上中]午).*)$/;
/** How far it reaches: 提前半小时, or only 往后推. */
const change =
  /(?:提前|推[迟后]|延[后迟长期]|往[前后][推挪]?|顺延|晚|缩短)了?(?:半|几|\d+|[一两二三四五六七八九十]+)个?半?(?:小时|分钟|钟头|刻钟|天|日|周|星期|礼拜|月).*$|往[前后][推挪移](?:一[推挪移下])?$/;

export function textBeforeTarget(text: string): string {
  return onlyTime.test(text) ? '' : text.replace(target, '');
}

/** What says which item is meant, and not what becomes of it. */
export function textAboutItem(text: string): string {
  return textBeforeTarget(withoutReminders(text).replace(change, ''));
}

/** 下周一 of 把周五的会推迟到下周一. */
export function targetIn(text: string): string | undefined {
  const { rest, time } = target.exec(text)?.groups ?? {};
  return onlyTime.test(text) ? text : (rest ?? time);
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
