import type { DateTime } from '../../base/time/date_time.ts';
import { number } from './numerals.ts';
import { partOfDay } from './parts_of_day.ts';
import { matchAt, stickyPattern } from './pattern_rules.ts';
import { separators } from './plain_text.ts';
import { movedTo, type Phrase } from './read_phrases.ts';
import { readRepeat } from './repeat_rules.ts';
import { beginsWithWeekday, week } from './weekday_lists.ts';

type PhraseName =
  'zone' | 'days' | 'partOfDay' | 'time' | 'end' | 'length' | 'repeat' | 'lastDay' | 'later' | 'allDay';
export type UsedPhrases = { readonly [Name in PhraseName]?: Phrase | undefined };

/** Finds what leads to a last day: 到 of 每天跑步到周五, with the verb where it is said twice, as in 每天吃药吃到周五. */
const upTo = /(?:([^点])(?<=\1.{1,9}))?(?:(?:一?直|截止)?[到至]|截止)\s*$/;

const hourOfWeekdays = stickyPattern(
  String.raw`(?<=${week}\D{1,3})\s*(?:${partOfDay}|[早晚])?${number}[:点]`,
);
/** What takes several days on end: 下周三到周五9点出差 begins at nine, and takes all these days. */
const journey = /出差|出发|入住|住院|请假|露营|自驾|旅[游行]|团建|高铁|火车|动车|航班|飞[^盘]|去.*玩|老家/;

export function choosePhrases(all: readonly Phrase[], plain: string, text: string): UsedPhrases {
  const phrases = withoutMentions(all, text);
  const moved = phrases.find(({ days, time, start }) => (days ?? time) && movedTo.test(text.slice(0, start)));
  const repeat = phrases.find(phrase => phrase.repeat) ?? eachDayOf(phrases[0], plain, text);
  // The last day of the repeat: 每天吃药到周五 begins now, not on Friday.
  const upToDay = phrases.find(
    ({ days, start, end }) =>
      repeat && days && start !== moved?.start && (upTo.test(text.slice(0, start)) || text[end - 1] === '前'),
  );
  const time =
    phrases.find(phrase => phrase.time && moved && phrase.start >= moved.start) ??
    phrases.find(phrase => phrase.time);
  const days =
    (moved?.days && moved) ??
    // A time belongs to the day beside it: 周五考试周四晚上复习 is on Thursday.
    phrases.findLast(
      (phrase, index) =>
        phrase.days &&
        phrase !== upToDay &&
        time &&
        phrase.start < time.start &&
        // Of 1月17日和1月24日 the first day counts.
        !/^\s*[、和及]\s*$/.test(text.slice(phrases[index - 1]?.end ?? text.length, phrase.start)),
    ) ??
    // 下午3点讨论明天的发布 takes place today, 下午3点讨论 明天 does not.
    phrases.find((phrase, index) => {
      const { days, start, end } = phrase;
      const isBeside = separators.test(plain.slice(phrases[index - 1]?.end ?? start, start));
      return days && phrase !== upToDay && (isBeside || separators.test(plain.slice(end)));
    });
  const allDay = phrases.find(phrase => phrase.isAllDay);
  // Whether the days tell from when to when it repeats: 3月1日到6月30日每周三.
  const isOfRepeat =
    repeat &&
    separators.test(plain.slice(days?.end, repeat.start)) &&
    !beginsWithWeekday.test(plain.slice(days?.start));
  // Days in a row, such as 6月3日-5日, are whole days: a time or a repeat elsewhere stays in the title.
  if (days?.days?.last && !isOfRepeat) return { days, allDay };
  if (repeat?.repeat?.lastDay) return { repeat, allDay };
  const series = {
    days,
    repeat,
    lastDay: repeat && upToDay && lastDayOf(repeat, upToDay, plain, text),
    allDay,
  };
  if (!time) return days || repeat ? series : { later: phrases.find(isLater), allDay };

  const hour = phrases[phrases.indexOf(time) + 1];
  const length = phrases.find(phrase => phrase.length && !isLater(phrase));
  const hasEnd = time.until !== undefined || Boolean(time.time?.end);
  const end = hasEnd ? undefined : endOf(time, phrases, text);
  // 今晚加班到10点 begins at the usual hour of an evening. That is eight, so 今晚加班到8点 says no end.
  const isEnd = end === hour && (hour?.time?.start ?? 0) > (time.time?.start ?? 0);
  if (hour?.time?.completesPart && !isEnd) return { ...series, partOfDay: time, time: hour, length };
  return { ...series, time, end, length: hasEnd ? undefined : length };
}

/** The repeat that 下周一到周五早上7点 means without saying it: 每天 of 下周一到周五每天早上7点. */
function eachDayOf(first: Phrase | undefined, plain: string, text: string): Phrase | undefined {
  if (!first?.days?.last || !matchAt(hourOfWeekdays, plain, first.end)) return undefined;
  const { days, end } = first;
  if (journey.test(text.slice(end))) return undefined;
  const repeatFrom = (firstDay: DateTime) => ({ phrase: { freq: 'daily', interval: 1 }, firstDay });
  return { start: end, end, repeat: repeatFrom(days.date), repeatFrom };
}

/** The end that stands apart from its time: 11点 of 9点开会到11点, 明早8点 of 今晚8点值班到明早8点. */
function endOf(time: Phrase, phrases: readonly Phrase[], text: string): Phrase | undefined {
  const [next, hour] = phrases.slice(phrases.indexOf(time) + 1);
  if (!next || !/^[^,，。;；]+(?<![报签迟收])到$/.test(text.slice(time.end, next.start))) return undefined;
  if (next.time) return next;
  return next.days && hour?.time && hour.start === next.end
    ? { ...hour, start: next.start, until: next.days.date }
    : undefined;
}

/** Leaves out days that are only spoken about: 周五下午 of 明天讨论周五下午的发布. Alone, 周五的发布 is on that day. */
function withoutMentions(phrases: readonly Phrase[], text: string): readonly Phrase[] {
  const mentioned = phrases.flatMap((phrase, index) => {
    const before = phrases.slice(0, index);
    const isApart = !separators.test(text.slice(before.at(-1)?.end, phrase.start));
    if (!phrase.days || !isApart || !before.some(({ days }) => days)) return [];
    const next = phrases[index + 1];
    const all = next?.time && next.start === phrase.end ? [phrase, next] : [phrase];
    return text[all.at(-1)?.end ?? 0] === '的' ? all : [];
  });
  return phrases.filter(phrase => !mentioned.includes(phrase));
}

/** The last day of a series. 每周五回家住到周日 has none: it only tells how long each visit lasts. */
function lastDayOf(repeat: Phrase, day: Phrase, plain: string, text: string): Phrase | undefined {
  const next = repeat.repeat && readRepeat(plain, repeat.start, repeat.repeat.firstDay.addDays(1));
  if (!day.days || !next || day.days.date.isBefore(next.value.firstDay)) return undefined;
  const start = upTo.exec(text.slice(0, day.start))?.index ?? day.start;
  return { start, end: day.end, until: day.days.date };
}

function isLater({ length }: Phrase): boolean {
  return length?.isLater === true;
}
