import { DateTime } from '../../base/time/date_time.ts';
import { dayText } from '../../calendar_core/days/date_texts.ts';
import { isoWeekNumber } from '../../calendar_core/days/weeks.ts';
import { zodiacAnimal } from '../../calendar_core/lunar/ganzhi.ts';
import { LunarDate } from '../../calendar_core/lunar/lunar_date.ts';
import { readSpans } from '../words/named_spans.ts';
import { keepsFree } from './intention/item_requests.ts';
import type { Question } from './question.ts';

/** Without a model there is no free talk. */
const freeTalkText = `现在还不能陪你自由聊天，不过这些事可以直接问我：

- 今年国庆怎么请假，最多请3天
- 春节前后哪天需要补班
- 100天后是几号
- 下周哪天适合理发
- 这周末天气怎么样
- 最近有谁过生日`;

/** The answer to wishes such as 别给我排事: nothing is ever arranged unasked. */
const keepFreeText = `没有你的确认，我不会往日历里加任何安排。

想把一段时间留出来，可以直接说“每天晚上8点到10点留给自己”：之后找空闲时间、检查冲突时都会避开它。`;

const aboutMeText =
  '我是 Corvi助手。可以直接对我说要记下的日程、待办和便签，也可以让我查安排、改时间、算日子。';

type Answer = (question: Question) => string;

const answers: readonly (readonly [RegExp, Answer])[] = [
  [keepsFree, () => keepFreeText],
  [/^你(?:到底)?(?:是谁|叫什么|是什么|能(?:做|干|帮).*什么|会(?:做|干)?什么)/, () => aboutMeText],
  [/第几周/, ({ text, now }) => weekText(readSpans(text, now.date)[0]?.first ?? now.date)],
  [/(?:是|算)(?:什么|哪个?|啥)(?:生肖)?年|年属什么/, ({ text, now }) => yearText(yearIn(text, now))],
];

/** Whether rules can answer a text without free talk and without an item of the user. */
export const isKnownFact = (text: string): boolean => answers.slice(1).some(([words]) => words.test(text));

export function answerChat(question: Question): string {
  const [, answer] = answers.find(([words]) => words.test(question.text)) ?? [];
  return answer?.(question) ?? freeTalkText;
}

function weekText(day: DateTime): string {
  // A week belongs to the year of its Thursday.
  const { year } = day.addDays(4 - day.weekday);
  return `${dayText(day)}在 ${year} 年第 ${isoWeekNumber(day)} 周。`;
}

function yearIn(text: string, { date }: DateTime): number {
  return readSpans(text, date)[0]?.last.year ?? date.year;
}

function yearText(year: number): string {
  const ganzhi = LunarDate.fromSolar(DateTime.wall(year, 7, 1))?.yearGanzhi;
  return ganzhi ? `${year} 年是${ganzhi}${zodiacAnimal(ganzhi)}年，从春节那天算起。` : '';
}
