import { isContextDependent } from '../../../../src/ai/conversation/is_context_dependent.ts';
import { routeIntentLocally } from '../../../../src/ai/routing/route_intent_locally.ts';
import type { DateTime } from '../../../../src/base/time/date_time.ts';
import { recogniseDateText } from '../../../../src/calendar_core/typed_dates/recognise_date_text.ts';
import { readSpans, type Span } from '../named_spans.ts';
import { meantText, type Question } from '../question.ts';
import { placeIn } from '../weather_questions.ts';
import { conditionIn, freeTime } from './condition.ts';
import { kindOfRequest } from './request_kinds.ts';
import { splitRequests } from './several_requests.ts';

/** What the user asks for, as a list of requests. */
export function readIntentions({ typed, text, now, earlier }: Question): readonly object[] {
  const last = earlier.at(-1);
  if (last !== undefined && isChoice(text)) return [intentionOf(typed, now, kindOf(last, now))];
  if (last !== undefined && onlyTime.test(text)) return [intentionOf(typed, now, 'update')];
  return splitRequests(typed, now).map(request => intentionOf(request, now));
}

/** 十点吧: of what was just spoken of. */
const onlyTime =
  /^(?:就|那|改)*(?:早上|上午|中午|下午|晚上)?(?:\d{1,2}|[一二两三四五六七八九十]{1,3})(?:点半?|:\d\d)(?:吧|可以|就行|好了|[。!])*$/;

/** 第二个, 3: of what was shown for the last question. */
function isChoice(text: string): boolean {
  return (
    isContextDependent(text) &&
    /^(?:选|按|就|那)*(?:第?[一二三四五\d](?:个|条|项)?|最后一?个)(?:吧|[。!])*$/.test(text)
  );
}

/** What is about items that the user has. */
export const needsData =
  /^(?:query|update|delete|batch_delete|set_reminder|plan|summarize|conflict|suggest_todo|manage_\w+|query_(?:todo|note|record|course|birthday|anniversary|countdown))$/;

/** What the app would have understood by itself comes here as a part of something longer. */
function kindOf(text: string, now: DateTime): string {
  return routeIntentLocally(text)?.action ?? kindOfRequest(text, now);
}

function intentionOf(typed: string, now: DateTime, known?: string): object {
  const text = meantText(typed);
  const kind = known ?? kindOf(text, now);
  // Free time is told by whoever sums up the days.
  const action = kind === 'free' ? 'summarize' : kind;
  return {
    action,
    origin_text: typed,
    need_data: needsData.test(action),
    ...datesOf(kind, text, now.date),
    ...(/刚[才刚]?(?:加|建|添加|创建|新建|记|说|改)/.test(text) && { context_time: 30 }),
    ...(action === 'plan' && { city: placeIn(text) }),
    ...(action === 'conditional_create' && conditionOf(text, now)),
  };
}

/** Where a change says what it leads to: 把周五的会推迟到下周一 is about Friday. */
const target = /(?:改|推迟|推|延后?|延期|挪|顺延|换|调整?|提前|移)(?:到|成|为|至|在).*$/;

/** How many days from today on somebody means who names none. */
const usualDays: Readonly<Record<string, number>> = { query: 30, conflict: 30, free: 7, summarize: 7 };

function datesOf(kind: string, text: string, today: DateTime): object {
  const isChange = /^(?:update|delete|batch_delete|set_reminder)$/.test(kind);
  const days = usualDays[kind];
  if (!isChange && days === undefined && kind !== 'plan') return {};
  const isPast = /了(?:什么|啥|哪|些|几|多少)|过(?:什么|哪)/.test(text);
  const spans = readSpans(isChange ? text.replace(target, '') : text, today, isPast);
  const [first, last] = [spans[0]?.first, spans.at(-1)?.last];
  if (first && last) return rangeFields({ first, last: last.isBefore(first) ? first : last });
  if (days === undefined) return {};
  return rangeFields(
    kind === 'summarize'
      ? { first: today.addDays(1 - days), last: today }
      : { first: today, last: today.addDays(days) },
  );
}

function rangeFields({ first, last }: Span): object {
  return {
    start_date: `${first.formatDateKey()}T00:00:00`,
    end_date: `${last.formatDateKey()}T23:59:59`,
  };
}

/** When it has to be free, or what the weather has to be like, and what to do then. */
function conditionOf(text: string, now: DateTime): object {
  const { condition, wish } = conditionIn(text) ?? { condition: '', wish: text };
  const isWeather = !freeTime.test(condition);
  const spans = readSpans(condition, now.date);
  const day = spans.map(({ start, end }) => condition.slice(start, end)).join('');
  const time = isWeather ? day : condition.replace(freeTime, '');
  const { start, end } = recogniseDateText(condition, now).result;
  // Nobody means 3 o'clock in the morning.
  const hours = start && start.hour > 0 && start.hour < 7 && !/早|上午|凌晨|夜/.test(condition) ? 12 : 0;
  const timeFrom = (moment: DateTime) =>
    moment
      .with({ hour: moment.hour + hours })
      .toIso()
      .slice(0, 19);
  const date = spans[0]?.first ?? now.date;
  const isWholeDay = isWeather || !start || !end || start.isMidnight;
  return {
    condition_type: isWeather ? 'weather' : 'free_slot',
    ...(isWeather && { weather_condition: condition.replace(day, '') }),
    // The day of the condition is that of the wish, unless it has one of its own.
    create_text: readSpans(wish, now.date).length > 0 ? wish : time + wish,
    condition_start_date: isWholeDay ? `${date.formatDateKey()}T00:00:00` : timeFrom(start),
    condition_end_date: isWholeDay ? `${date.formatDateKey()}T23:59:59` : timeFrom(end),
  };
}
