import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { number } from '../../calendar_core/typed_dates/numerals.ts';
import { partOfDay } from '../../calendar_core/typed_dates/parts_of_day.ts';
import { askedAmount, askedDay } from '../../calendar_core/typed_dates/units_of_time.ts';
import { week } from '../../calendar_core/typed_dates/weekday_lists.ts';
import type { AiChatSession } from '../conversation/ai_chat_session.ts';
import { nextDayItem } from '../items/meant_item.ts';
import { resolveFollowUp } from '../rules/follow_up.ts';
import { festivalsIn } from '../words/festivals.ts';
import { meantText } from '../words/meant_text.ts';
import { readSpans } from '../words/named_spans.ts';
import { asksOrGuesses, withoutMark } from '../words/question_words.ts';
import { readSaidDates } from '../words/said_dates.ts';
import { itemsNamedExactly } from './find_meant.ts';
import { momentOf, withMomentBefore, wordsFor } from './moment_before.ts';
import { daySpokenOf, itemsSpokenOf } from './spoken_of.ts';

interface Said {
  readonly services: Services;
  readonly chat: AiChatSession;
  readonly now: DateTime;
  /** What the user has asked before, newest last. */
  readonly earlier: readonly string[];
}

const ending = /[\s,，。.!！?？~呀啊哦吧]+$/;
const leading = new RegExp(
  `^(?:[那这当]天|从(?:今天|现在)(?:开始)?(?:算起?|起)?|今年(?=是?${askedDay})|[那这]|是|就是|离|距离?|现在|到|[,，\\s])+`,
);
const ofDay = new RegExp(
  `^(?:[农阴]历(?:呢|是?哪一?天)?|(?:[农阴阳公]历)?(?:初几|(?!哪|.{1,2}时候)${askedDay})|什么节)(?:来着)?$`,
);
const untilDay = /^还?[有剩要差]?下?(?:多少天|几天|多久|多长时间)了?$/;
const ofHoliday =
  /^(?:一共|总共)?(?:要)?(?:放(?:几|多少)天(?:假)?|休(?:几|多少)天|放假[吗不]|放不放假|怎么放(?:假)?|(?:要|需要|哪天)?(?:补班|调休)[吗不]?|怎么(?:拼假|请假|休))$/;
const count = new RegExp(askedAmount);

/** Completes a question with what was left out because it was just said: 那是周几, 还有多少天, 那晚上呢, 聚会那天. */
export function fullQuestion(asIs: string, said: Said): string {
  // 那 may only lead over to something new: 那周五晚上约小胖吃火锅.
  const typed = withoutMark(asIs).replace(
    new RegExp(`^那就?(?=${week}[一二三四五六日天末]|[今明后]天|下周|[今明]晚|我|${number}点)`),
    '',
  );
  const last = said.earlier.at(-1);
  const bare = typed.replace(ending, '');
  const asked = bare.replace(/^今年是?哪一?天$/, '今年几号').replace(leading, '');
  if (ofHoliday.test(asked)) {
    const festival = said.earlier.flatMap(festivalsIn).at(-1);
    if (festival) return festival + asked;
  }
  if (last && asked.replace(count, '') === '' && !untilDay.test(asked) && count.test(last))
    return last.replace(count, asked);
  if (ofDay.test(asked) || untilDay.test(asked)) {
    const day = daySpokenOf(said);
    if (day)
      return ofDay.test(asked)
        ? `${wordsFor(day)}是${asked.replace(/阳历|公历/, '').replace(/^([农阴]历)(?:呢|是?哪一?天)?$/, '$1几号') || '几号'}`
        : `距离${wordsFor(day)}还有${asked.replace(/^还?(?:有|剩|要|差)?/, '')}`;
  }
  // Said against a change of all later days, it is about these, too: 冬天太冷了，还是七点, after 以后改六点半.
  const isForAll =
    last !== undefined && /以后|今后|往后都/.test(last) && said.chat.memory.lastChanges.length > 0;
  if (isForAll && /(?:^|[\s,，])还是(?!去|要|算)/.test(typed) && readSpans(typed, said.now.date).length === 0)
    return typed.replace(/还是/, '以后还是');
  return withDayNamed(
    withOtherPart(bare, said) ??
      withSameDay(bare, said) ??
      withName(typed, said) ??
      withMomentBefore(typed, said) ??
      onDaySpokenOf(typed, said) ??
      typed,
    said,
  );
}

const beforePart = new RegExp(`^(?:那|那么)?(?=${partOfDay})`);

/** Adds the day of the last question: 下午没课吧, after 周四有什么课. */
function withSameDay(text: string, { earlier, now }: Said): string | null {
  const last = earlier.at(-1) ?? '';
  if (!beforePart.test(text) || !asksOrGuesses(text) || !asksOrGuesses(last)) return null;
  const [day, ...others] = readSpans(last, now.date);
  const isOne =
    day && others.length === 0 && day.first.isSameDay(day.last) && readSpans(text, now.date).length === 0;
  return isOne ? text.replace(beforePart, last.slice(day.start, day.end)) : null;
}

/** Writes 那晚上呢 as the last question about another time. After 妈妈生日是3月5日, 爸爸呢 only asks as well. */
function withOtherPart(text: string, { earlier, now }: Said): string | null {
  const full = text.endsWith('呢')
    ? resolveFollowUp(meantText(text), earlier.map(meantText), now.date)
    : null;
  return full && asksOrGuesses(full) ? full : null;
}

/** Adds whose birthday was spoken of: 他属什么. */
function withName(text: string, said: Said): string | null {
  const [item, ...others] = itemsSpokenOf(said);
  if (item?.specialData?.type !== 'birthday' || others.length > 0) return null;
  if (/^属(?:什么|啥)/.test(text)) return item.title + text;
  return /^[他她](?!们).*(?:属|多大|几岁|生日)/.test(text) ? item.title + text.slice(1) : null;
}

/** Adds the day that was spoken of to something new: 那约李医生下午两点, or 约李医生下午两点 after 周四有空吗. */
function onDaySpokenOf(text: string, said: Said): string | null {
  const last = said.earlier.at(-1) ?? '';
  const wasAskedAbout = /安排|有空|[没有]事|日程|有[会课]/.test(last) && asksOrGuesses(last);
  const isNew =
    /^那(?:就|么)?(?:约|订|安排|加|提醒|去|找|和|跟|叫)/.test(text) ||
    (wasAskedAbout && /^(?:约|订|去|找|和|跟|我(?=.{1,3}点))/.test(text));
  const { fields } = readSaidDates(text, said.now);
  const day = isNew && fields.has('time') && !fields.has('day') ? daySpokenOf(said) : null;
  return day?.isAfter(said.now) ? text.replace(/^(?:那(?:就|么)?)?我?/, wordsFor(day)) : null;
}

const untilThen = /^(?<name>[^,，]{2,}?)[之以]?前(?=[还我要得]*[有剩]?(?:什么|啥|哪些|几|多少))/;

/** Writes the time until an item as days: 婚礼前还有哪些待办没做. */
function withTimeUntil(text: string, { services, now }: Said): string {
  const { name = '' } = untilThen.exec(text)?.groups ?? {};
  const isDay = readSpans(name, now.date).length > 0;
  const [item, ...others] = isDay ? [] : itemsNamedExactly(name, { services, now, shown: [] });
  const day = item && others.length === 0 ? nextDayItem(services, item).deviceStart() : null;
  return day?.isAfter(now) ? text.replace(untilThen, `${wordsFor(now)}到${wordsFor(day)}`) : text;
}

const someDay = /(?<name>[^,，。\s]*?)(?:[那当]天|那一天|(?:的?日子)?那几天|(?<time>的时候))/;

/**
 * Writes a day that is named by an item, or was just spoken of, as its date: 聚会那天还有别的事吗, 那天. 当天早上提醒我 counts from the
 * item itself.
 */
function withDayNamed(asked: string, said: Said): string {
  const text = withTimeUntil(asked, said);
  const { name = '', time } = someDay.exec(text)?.groups ?? {};
  if (!someDay.test(text) || /备注|[那当]天(?:早|晚|上午|下午|中午|\d).*(?:提醒|叫我)/.test(text))
    return text;
  const { services, now } = said;
  const [item, ...others] = itemsNamedExactly(name, { services, now, shown: itemsSpokenOf(said) });
  const [shown, ...more] = itemsSpokenOf(said);
  const spoken = name === '' && more.length === 0 ? shown : undefined;
  const meant = others.length === 0 ? (item ?? spoken) : undefined;
  if (time) return meant ? text.replace(someDay, `${momentOf(meant)}`) : text;
  const day = meant ? nextDayItem(services, meant).deviceStart()?.date : daySpokenOf(said);
  if (!day || (name && !meant && !/^(?:等等?|那|就|在|到|帮我|请|再|顺便|提醒我|记得|让我)$/.test(name)))
    return text;
  const last = text.includes('几天') ? meant?.deviceEnd() : null;
  return text.replace(someDay, last ? `${wordsFor(day)}到${wordsFor(last)}` : wordsFor(day));
}
