import type { DateTime } from '../../../base/time/date_time.ts';
import { mentionsClockTime } from '../../routing/text_tests.ts';
import { festivalsIn } from '../../words/festivals.ts';
import { readSpans } from '../../words/named_spans.ts';
import { readSaidDates } from '../../words/said_dates.ts';
import { withoutSpans } from '../../words/without_spans.ts';
import { almanacActivityIn } from '../almanac_questions.ts';

/** What can be said of a sentence before its words are looked at. */
export interface SentenceFacts {
  /** Something is to be told, not done. */
  readonly isAsking: boolean;
  readonly hasDay: boolean;
  readonly hasClock: boolean;
  /** It is about later: nobody can have done it yet. */
  readonly isPlanned: boolean;
  readonly hasFestival: boolean;
  /** One that the almanac speaks of. */
  readonly hasActivity: boolean;
}

export interface Sentence extends SentenceFacts {
  /** Without polite words. */
  readonly text: string;
  /** And without days: 是星期几 of 10天后是星期几. */
  readonly rest: string;
}

const politeBefore =
  /^(?:请问?|麻烦你?|劳驾|帮忙|帮我|帮|给我|替我|你(?=帮|给我|把)|你?能不能|你?可不可以|可以|我想要?|我要|想要?|嗯|那|就|再(?!见)|顺便|另外|然后|也|还有|,|corvi|小?助手)+/;
const politeAfter =
  /(?:[吧呗啊呀哦哈哟啦]|(?<!记|记录)一下|谢谢|(?<=(?:提醒|约|安排).*)(?:行吗|可以吗|好吗|好不好)|[。!~,])+$/;

const questionWords = new RegExp(
  [
    '[?吗]|呢$|什么|啥|谁|哪|(?<!提前)几(?!个朋友|位|乎)|多少|多久|多长|多大|怎么|咋|怎样|如何|干嘛',
    String.raw`有没有|有无|是否|(.)不\1(?!了)|[么嘛不]$|[有吃做去来到写买交了][没不]$|没有?$|(?<last>.)还是.{1,4}\k<last>$`,
  ].join('|'),
);
const showWords =
  /看看$|发我|来着$|^(?:看(?![了完牙病书电医望房孩展剧球演])|查|列|显示|告诉|说说|展示|打开|搜|找(?=找|一?下|出|到|关于|有关)|只看)/;
const later = /今晚|晚上|待会|等会|一会/;
const clockInWords = /[一二两三四五六七八九十]点(?![一二三四五六七八九])/;

export function readSentence(typed: string, today: DateTime): Sentence {
  const text = typed.replace(politeBefore, '').replace(politeAfter, '');
  const spans = readSpans(text, today);
  return {
    text,
    rest: withoutSpans(text, spans),
    isAsking: questionWords.test(text) || showWords.test(text),
    hasDay: spans.length > 0 || readSaidDates(text, today).recurrence !== null,
    hasClock: mentionsClockTime(text) || clockInWords.test(text),
    isPlanned:
      spans.some(({ first }) => first.epochDay > today.epochDay) ||
      (later.test(text) && !text.includes('了')),
    hasFestival: festivalsIn(text).length > 0,
    hasActivity: almanacActivityIn(text) !== undefined,
  };
}
