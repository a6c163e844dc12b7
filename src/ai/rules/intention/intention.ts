import type { DateTime } from '../../../base/time/date_time.ts';
import { partOfDay } from '../../../calendar_core/typed_dates/parts_of_day.ts';
import { usualNextActions } from '../../routing/next_step_hints.ts';
import { readPictureInput } from '../../routing/picture_input.ts';
import { routeIntentLocally } from '../../routing/route_intent_locally.ts';
import { contentOf } from '../../understanding/item_names.ts';
import { meantText } from '../../words/meant_text.ts';
import { readSpans, type Span } from '../../words/named_spans.ts';
import { readSaidDates, timeText } from '../../words/said_dates.ts';
import { withoutSpans } from '../../words/without_spans.ts';
import { isChoice, isOnlyTime, readTarget } from '../items/change_words.ts';
import type { Question } from '../question.ts';
import { placeIn } from '../weather_questions.ts';
import { conditionIn, freeTime } from './condition.ts';
import { kindOfRequest, unclear } from './request_kinds.ts';
import { free } from './schedule_requests.ts';
import { splitRequests } from './several_requests.ts';

/** Reads what the user asks for, as a list of requests. */
export function readIntentions({ typed, text, now, earlier }: Question): readonly object[] {
  const picture = readPictureInput(typed);
  if (picture) return [intentionOf(typed, now, kindForPicture(picture.said, typed, now))];
  const last = earlier.at(-1);
  // A choice may sound like a day, but 下周排期会那个 is the name of an item.
  if (last !== undefined && isChoice(text))
    return [{ ...intentionOf(typed, now, kindOf(last, now)), start_date: undefined, end_date: undefined }];
  if (last !== undefined && isOnlyTime(text)) return [intentionOf(typed, now, 'update')];
  return splitRequests(asChange(typed, now), now).map(request => {
    const found = intentionOf(request, now);
    // A change that names nothing is about what was just spoken of: 再推迟半小时, 全部推迟一小时. 清空所有日程 means all there is, and is
    // asked about before anything is done.
    const isAboutAll =
      /所有|全部|清空/.test(request) && (found.action.includes('delete') || /待办|任务/.test(request));
    const refersBack = isChange.test(found.action) && !isAboutAll && namesNothing(meantText(request), now);
    return refersBack ? { context_time: justNow, ...found } : found;
  });
}

/** What is asked for is only what was said about a picture. Without that, what is written there is kept. */
function kindForPicture(said: string, typed: string, now: DateTime): string {
  const kind = said === '' ? unclear : kindOf(meantText(said), now);
  if (kind !== unclear) return kind;
  return readSpans(typed, now.date).length > 0 ? 'create' : 'create_note';
}

const correction =
  /^(?:不对|(?:刚[才刚])?我?[说记写打]?错了)[,，。!！\s]*(?:应该)?是(?<meant>[^,，]+?)[,，\s]*(?:不是.*)?$/;

/** Writes a correction as the change that it means: 说错了，是周三不是周四 becomes 改到周三. */
function asChange(typed: string, now: DateTime): string {
  const meant = correction.exec(typed)?.groups?.meant;
  const isTime = meant && withoutSpans(meant, readSaidDates(meant, now).spans) === '';
  // Corrects a record, as in 昨天的体重记错了，应该是70.5.
  const text = typed.replace(/[记写]错了?[,，\s]*(?:应该)?是/, '改成');
  return isTime ? `改到${meant}` : text.replace(/^不[对是][,，。!！\s]+(?=[改换推挪])/, '');
}

function namesNothing(text: string, now: DateTime): boolean {
  const about = readTarget(text, now).about;
  return (
    readSpans(about, now.date).length === 0 && contentOf(about.replace(/删掉?|删除|取消|去掉/, '')) === ''
  );
}

const isChange = /^(?:update|delete|batch_delete|set_reminder)$/;
/** How many minutes back the conversation matters for what was just spoken of. */
const justNow = 30;

/** Actions that need items of the user. */
export const needsData =
  /^(?:query|update|delete|batch_delete|set_reminder|plan|summarize|conflict|suggest_todo|manage_\w+|query_(?:todo|note|record|course|birthday|anniversary|countdown))$/;

/** The action of a part of an input. The app tries its own rules only on the whole, so they are tried here again. */
function kindOf(text: string, now: DateTime): string {
  return routeIntentLocally(text)?.action ?? kindOfRequest(text, now);
}

interface Intention {
  readonly action: string;
  readonly [name: string]: unknown;
}

function intentionOf(typed: string, now: DateTime, known?: string): Intention {
  const text = meantText(typed);
  const kind = known ?? kindOf(text, now);
  // Free time is told by the handler that sums up the days.
  const action = kind === 'free' ? 'summarize' : kind;
  const next = usualNextActions(action);
  return {
    action,
    origin_text: typed,
    need_data: needsData.test(action),
    ...datesOf(kind, text, now.date),
    ...(next.length > 0 && { next_actions: next }),
    ...(/刚[才刚]?(?:加|建|添加|创建|新建|记|说|改)/.test(text) && { context_time: justNow }),
    ...(action === 'plan' && { city: placeIn(text) }),
    ...(action === 'conditional_create' && conditionOf(text, now)),
  };
}

/** How many days a request is about that names none. They begin today, or end today for a summary. */
const usualDays: Readonly<Record<string, number>> = {
  query: 30,
  query_course: 30,
  conflict: 30,
  free: 7,
  summarize: 7,
};

/**
 * The first and last day that a request is about: those that it names, else the usual ones. Empty for an action that
 * needs none.
 */
export function usualDates(action: string, text: string, today: DateTime): object {
  const isAboutFreeTime = action === 'summarize' && free.test(text);
  return datesOf(isAboutFreeTime ? 'free' : action, text, today);
}

function datesOf(kind: string, text: string, today: DateTime): object {
  const days = usualDays[kind];
  const isOfChange = isChange.test(kind);
  if (!isOfChange && days === undefined && kind !== 'plan') return {};
  const isPast = /了(?:什么|啥|哪|些|几|多少)|过(?:什么|哪)/.test(text);
  const spans = readSpans(isOfChange ? readTarget(text, today).about : text, today, isPast);
  const [first, last] = [spans[0]?.first, spans.at(-1)?.last];
  if (first && last) return rangeFields({ first, last: last.isBefore(first) ? first : last });
  if (days === undefined) return {};
  // A part of the day is that of today: 下午有空吗.
  if (kind === 'free' && new RegExp(partOfDay).test(text) && !/哪/.test(text))
    return rangeFields({ first: today, last: today });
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

/** The condition of a wish, which is free time or some weather, and what to do then. */
function conditionOf(text: string, now: DateTime): object {
  const { condition, wish } = conditionIn(text) ?? { condition: '', wish: text };
  const isWeather = !freeTime.test(condition);
  const spans = readSpans(condition, now.date);
  const day = spans.map(({ start, end }) => condition.slice(start, end)).join('');
  const time = isWeather ? day : condition.replace(freeTime, '');
  const { start, end, allDay } = readSaidDates(condition, now);
  const date = spans[0]?.first ?? now.date;
  const isWholeDay = isWeather || !start || !end || allDay;
  return {
    condition_type: isWeather ? 'weather' : 'free_slot',
    ...(isWeather && { weather_condition: condition.replace(day, '') }),
    // The wish gets the day of the condition, unless it has one of its own.
    create_text: readSpans(wish, now.date).length > 0 ? wish : time + wish,
    condition_start_date: isWholeDay ? `${date.formatDateKey()}T00:00:00` : timeText(start),
    condition_end_date: isWholeDay ? `${date.formatDateKey()}T23:59:59` : timeText(end),
  };
}
