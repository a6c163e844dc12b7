import type { JsonObject } from '../../base/text/json_object.ts';
import { parseInteger } from '../../base/text/stored_values.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { fullDayText } from '../../calendar_core/days/date_texts.ts';
import { zodiacAnimal } from '../../calendar_core/lunar/ganzhi.ts';
import { LunarDate } from '../../calendar_core/lunar/lunar_date.ts';
import { readSpans } from '../words/named_spans.ts';
import type { Question } from './question.ts';
import { sentObjects } from './sent_data.ts';

interface SpecialDay {
  readonly title: string;
  readonly next: DateTime | null;
  readonly daysLeft: number | null;
  /** How old somebody becomes, or which anniversary it is. */
  readonly age: string;
  /** The animal of the year of birth, where that is known. */
  readonly zodiac: string;
}

const mostDays = 5;
/** How many days ahead 最近 reaches for such days. */
const soon = 30;

/** Describes the special days that a question names, else those of the time that it names, else the next ones. */
export function describeSpecialDays({ text, now }: Question, { specialEventsData }: JsonObject): string {
  const all = sentObjects(specialEventsData).map(readSpecialDay);
  const named = all.filter(({ title }) => isNamedIn(text, title));
  if (named.length > 0) return (/属/.test(text) ? zodiacLines(named) : '') + linesOf(named);
  const days = all.filter(({ next }) => next);
  const [nearest] = days;
  if (!nearest) return '还没有这样的日子，可以先添加一个。';

  const today = now.date;
  const isSoon = /最近|近期|快到/.test(text);
  const [time] = readSpans(text, today);
  const span = isSoon ? { first: today, last: today.addDays(soon) } : time;
  const inTime = days.filter(
    ({ next }) => next && span && next.epochDay >= span.first.epochDay && next.epochDay <= span.last.epochDay,
  );
  if (inTime.length > 0) return linesOf(inTime);
  const name = text.replace(questionWords, '');
  if (!span && name.length < 2) return linesOf(days.slice(0, mostDays));
  const timeWords = isSoon || !time ? '最近' : text.slice(time.start, time.end);
  return `${span ? `${timeWords}没有` : `没有找到「${name}」`}，下一个是：\n${lineOf(nearest)}`;
}

/** Words of a question. What is left without them is the name of a day. */
const questionWords = new RegExp(
  [
    '下一?个|到期|还有|还剩|距离?|离|我们?|的|有|谁|哪些?|什么|时候|多少|几|多|久|大|快|要|到|过|是|了|在一起',
    '看看|查|一下|都|全部|所有|列出?|(?<=[\\d几多少今明去])[年月周]|[吗呢个天岁号?,。]|周年|生日|纪念日|倒数日?|倒计时|日子?',
  ].join('|'),
  'g',
);

function zodiacLines(days: readonly SpecialDay[]): string {
  return days
    .map(({ title, zodiac }) => (zodiac ? `${title}属${zodiac}。\n\n` : `没有记下${title}是哪年出生的。\n\n`))
    .join('');
}

function linesOf(days: readonly SpecialDay[]): string {
  return days.map(lineOf).join('\n');
}

const family = /爸|妈|爷|奶|姥|公|婆|哥|姐|弟|妹|儿|女/;

/** Whether a text names a special day: 我妈 names 妈妈生日, 结婚纪念日 names 和小美结婚. */
function isNamedIn(text: string, title: string): boolean {
  const name = title.replace(/的|生日|纪念日|倒计时|倒数日?|快乐/g, '').toLowerCase();
  const pieces = Array.from({ length: Math.max(name.length - 1, 1) }, (_, at) => name.slice(at, at + 2));
  const relative = family.exec(name)?.[0];
  const asked = text.replace(questionWords, '');
  // Another word before the same end names another day: 期末考试 is not 雅思考试.
  if (asked.length > 3 && !name.includes(asked.slice(0, 2)) && name.endsWith(asked.slice(-2))) return false;
  return (
    name !== '' && (pieces.some(piece => text.includes(piece)) || (!!relative && text.includes(relative)))
  );
}

function readSpecialDay(fields: JsonObject): SpecialDay {
  const count = parseInteger(fields.next_age) ?? parseInteger(fields.next_years);
  const isBirthday = fields.special_type === 'birthday';
  const born = isBirthday ? DateTime.parse(String(fields.start_date ?? '')) : null;
  const year = parseInteger(fields.origin_year) ?? 0;
  // The year of a lunar date is a lunar one, which its middle always belongs to: whoever was born in its last month is
  // no year younger.
  const inYear = fields.is_lunar === true ? DateTime.wall(year, 7, 1) : born?.with({ year });
  const lunar = inYear && year > 0 && isBirthday ? LunarDate.fromSolar(inYear) : null;
  return {
    zodiac: lunar ? zodiacAnimal(lunar.yearGanzhi) : '',
    title: String(fields.title ?? ''),
    next: DateTime.parse(String(fields.next_occurrence ?? '')),
    daysLeft: parseInteger(fields.days_remaining),
    age: count !== null && count > 0 ? (isBirthday ? `，满 ${count} 岁` : `，${count} 周年`) : '',
  };
}

function lineOf({ title, next, daysLeft, age }: SpecialDay): string {
  if (!next || daysLeft === null) return `- **${title}**：已经过去了`;
  const distance = daysLeft === 0 ? '就是**今天**' : `还有 **${daysLeft} 天**`;
  return `- **${title}**：${fullDayText(next)}，${distance}${age}`;
}
