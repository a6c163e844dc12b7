import type { DateTime } from '../../base/time/date_time.ts';
import { someFestival } from '../words/festivals.ts';
import { readSpans } from '../words/named_spans.ts';
import { readSaidDates } from '../words/said_dates.ts';
import { wordsOfActivity } from './almanac_questions.ts';
import { placeIn } from './weather_questions.ts';

type Part = (text: string, today: DateTime) => string | undefined;

const first =
  (pattern: RegExp): Part =>
  text =>
    pattern.exec(text)?.[0];

const named = first(new RegExp(`${someFestival}节?`));
const days: Part = (text, today) => {
  const [span] = readSpans(text, today);
  return span && text.slice(span.start, span.end);
};

/** A time, such as 晚上 or 三点以后. */
const time: Part = (text, today) => {
  const spans = readSaidDates(text, today).spans.filter(({ fields }) => !fields.includes('day'));
  const [start = 0, end = 0] = [spans[0]?.start, spans.at(-1)?.end];
  return text.slice(start, end) + (end > 0 ? (/^[之以]?[前后]/.exec(text.slice(end))?.[0] ?? '') : '');
};

/** Parts of a question that a short one may replace. */
const parts: readonly Part[] = [
  named,
  first(/(?:20\d\d|[今明后去前])年/),
  days,
  time,
  first(/请[\d一二两三四五六七八九十]+天/),
  first(
    /[我他她]?(?:爸爸|妈妈|爷爷|奶奶|外公|外婆|姥姥|姥爷|老婆|老公|哥哥?|姐姐?|弟弟?|妹妹?|儿子|女儿|爸|妈)/,
  ),
  wordsOfActivity,
  placeIn,
];

const fillers =
  /我问的是|我说的是|我是说|不是|不对|如果|要是|那么?|换成|改成|呢|的|是|怎么样|如何|适合|最多|吗|[,。!?\s]/g;

/**
 * Writes a short question such as 明天呢 as the one that it means: the last one, with another day. Null when it says
 * something by itself.
 */
export function resolveFollowUp(text: string, earlier: readonly string[], today: DateTime): string | null {
  const last = earlier.at(-1);
  if (last === undefined) return null;
  let rest = text;
  const changes = parts.flatMap(part => {
    const words = part(rest, today);
    if (!words) return [];
    rest = rest.replace(words, '');
    return { part, words };
  });
  // With a day and a deed, or with a time, it tells something new: 明天理发, 三点.
  const isMore = changes.length > 1 || changes[0]?.part === time;
  const isNew = changes.length === 0 || (isMore && !text.includes('呢'));
  if (isNew || rest.replace(fillers, '') !== '') return null;
  return changes.reduce(
    (before, { part, words }) => {
      // 明晚 names a time, too, which replaces that of the last question.
      const question = /[早晚]$/.test(words) ? before.replace(time(before, today) ?? '', '') : before;
      // A festival may replace a day: 七夕呢, after 农历八月十五是几号.
      const replaced = part(question, today) ?? (part === named ? days(question, today) : undefined);
      return replaced ? question.replace(replaced, words) : words + question;
    },
    resolveFollowUp(last, earlier.slice(0, -1), today) ?? last,
  );
}
