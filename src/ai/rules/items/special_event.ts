import { DateTime } from '../../../base/time/date_time.ts';
import { isValidCalendarDate } from '../../../calendar_core/days/calendar_dates.ts';
import { lunarToSolar } from '../../../calendar_core/lunar/lunar_to_solar.ts';
import { withoutCommand } from '../../words/commands.ts';
import { withLunarDays } from '../../words/festivals.ts';
import { corrected } from '../../words/meant_text.ts';
import { readSaidDates } from '../../words/said_dates.ts';
import { withoutSpans } from '../../words/without_spans.ts';
import { findLunarDay, type NamedLunarDay } from '../date_questions.ts';
import type { Question } from '../question.ts';
import { readTarget } from './change_words.ts';
import { pictureText } from './wrapped_text.ts';

const kinds: readonly (readonly [RegExp, string])[] = [
  [/生日|过生|出生/, 'birthday'],
  [/纪念日|周年|结婚|领证|在一起|认识|入职/, 'anniversary'],
];

/**
 * Reads birthdays, anniversaries and countdowns. They are stored at once, so each must have a name and a real date;
 * otherwise none is given.
 */
export function extractSpecialEvent({ typed, now }: Question): readonly object[] | undefined {
  // Words that were said about a picture only tell what kind of day is meant.
  const said = corrected(pictureText(typed) ?? typed).trim();
  if (unsure.test(said)) return undefined;
  const typeOf = (words: string) => kinds.find(([pattern]) => pattern.test(words))?.[1];
  // A festival may be part of a name: 李中秋，生日3月5日.
  const isName = (part: string) => hasDate.test(part) || (hasDate.test(said) && !typeOf(part));
  const text = said.replace(/[^,，、;；。\n]+/g, part => (isName(part) ? part : withLunarDays(part)));
  const isOne = (text.match(someDay)?.length ?? 0) < 2;
  const pieces = (isOne ? [text.replace(/[,，。]/g, ' ')] : text.split(/[\n;；。]+|[,，、](?=[^,，、]*月)/))
    .map(piece => withoutCommand(piece))
    .filter(Boolean);
  const days = pieces.map(piece =>
    readSpecialDay(piece, typeOf(piece) ?? typeOf(text) ?? typeOf(typed) ?? 'countdown', now),
  );
  return days.length > 0 && days.every(day => day !== null) ? days : undefined;
}

const unsure = /好像|可能|大概|应该|也许|似乎|还是|或者/;
const hasDate = /月|\d[-/.]\d/;
const someDay = /月\s*(?:\d|初|廿|[一二三四五六七八九十])/g;
const lunarWords = /[农阴旧]历|正月|冬月|腊月|闰|月(?:初|廿)|八月十五(?![日号])/;
const yearWords =
  /(?<!\d)(?<year>(?:19|20)\d\d|[3-9]\d(?=年))\s*年?(?=\s*[-/.]?\s*(?:[农阴旧]历|闰|[\d正冬腊一二三四五六七八九十]))/;
/** The year may stand behind the date: 农历三月初五，1962年的. */
const yearAfter = /[\s,，]*(?<!\d)(?<year>(?:19|20)\d\d|[3-9]\d)年(?:的|出?生的?|那年)?(?=$|[\s,，。])/;
const solarDay = /(?<month>\d{1,2})\s*[-/.月]\s*(?<day>\d{1,2})[日号]?/;
/** Words around the name: 妈妈的生日是每年农历八月十五. */
const otherWords =
  /每年的?|今年的?|(?:[公阳新农阴旧]历)的?|的?(?:出生的?|过?生日|纪念日|倒数日|倒计时|倒数)|^[是给]|[是在为](?=[\s,，:：]|$)|^(?:一?个|距离?|离)|(?:帮我)?加一?个|[\s,，:：的]+$|^[\s,，:：的]+/g;

/** A text in which nothing follows the kind of the day. Any other one names no day to be stored: 妈妈生日不是, 老公生日那天要加班. */
const closed = /^(?!.*(?:生日|纪念日)).*$|(?:生日|纪念日)(?:[是在为的记]|每年|[公阳新农阴旧]历|[\s,，:：])*$/;
/** A text that only tells something, such as 小李说他生日是. */
const tells = /说|听|[他她][^,，]*生日|去年|不是/;

interface NamedDay {
  readonly date: DateTime | null;
  readonly lunar?: NamedLunarDay;
  /** What is left of the text without the day. */
  readonly rest: string;
}

function readSpecialDay(text: string, type: string, now: DateTime): object | null {
  const digits = (yearWords.exec(text) ?? yearAfter.exec(text))?.groups?.year;
  const year = digits && (digits.length === 2 ? 1900 + Number(digits) : Number(digits));
  // A change asks for the later date: 3月5日的生日改到3月8日.
  const { target } = readTarget(text, now);
  const { date, lunar, rest } = readDay(
    (target ?? text).replace(yearWords, '').replace(yearAfter, ''),
    year || null,
    now,
  );
  const name = target === undefined ? rest : text;
  if (target === undefined && (tells.test(rest) || !closed.test(rest))) return null;
  const title = withoutCommand([1, 2, 3].reduce(words => words.replace(otherWords, ''), name));
  if (!date || title === '') return null;
  return {
    type,
    title,
    date: date.formatDateKey(),
    is_lunar: lunar !== undefined,
    is_leap_month: lunar?.isLeap ?? false,
    no_year: type !== 'countdown' && !year,
    ...(year && { origin_year: year }),
    ...(lunar && { lunar_month: lunar.month, lunar_day: lunar.day }),
  };
}

/** Reads the day. Without a year it is the next one. */
function readDay(text: string, year: number | null, now: DateTime): NamedDay {
  const lunar = lunarWords.test(text) ? findLunarDay(text, now.date) : null;
  if (lunar) {
    const date = lunarToSolar(year ?? lunar.year, lunar.month, lunar.day, lunar.isLeap);
    return { date, lunar, rest: text.replace(lunar.words, '') };
  }
  const found = solarDay.exec(text);
  const [month, day] = [found?.groups?.month, found?.groups?.day].map(Number);
  if (found && year && isValidCalendarDate(year, month ?? 0, day ?? 0))
    return { date: DateTime.wall(year, month, day), rest: text.replace(found[0], '') };
  const { start, end, spans } = readSaidDates(text, now);
  return { date: start && end?.isSameDay(start) ? start : null, rest: withoutSpans(text, spans) };
}
