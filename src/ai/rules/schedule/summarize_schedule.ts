import type { JsonObject } from '../../../base/text/json_object.ts';
import type { DateTime } from '../../../base/time/date_time.ts';
import { dayText, monthDayText, monthText } from '../../../calendar_core/days/date_texts.ts';
import { readSpans, type Span } from '../../words/named_spans.ts';
import { readSaidDates } from '../../words/said_dates.ts';
import { kindOfRequest } from '../intention/request_kinds.ts';
import { readSentItems, type SentItem } from '../items/sent_items.ts';
import type { Question } from '../question.ts';
import {
  busyItems,
  freeSpans,
  hoursOf,
  lengthText,
  minutesOf,
  spanText,
  type TimeSpan,
} from './busy_times.ts';

const mostDays = 31;
const mostMonths = 24;

/** Tells where the time went, or when some is left. */
export function summarizeSchedule({ text, now }: Question, { calendarData }: JsonObject): string {
  const items = [...new Map(readSentItems(calendarData).map(item => [item.id, item])).values()];
  const isAboutFreeTime = kindOfRequest(text, now) === 'free';
  const today = now.date;
  const spans = readSpans(text, today);
  const usual = isAboutFreeTime
    ? { first: today, last: today.addDays(6) }
    : { first: today.addDays(-6), last: today };
  const span = { first: spans[0]?.first ?? usual.first, last: spans.at(-1)?.last ?? usual.last };
  return isAboutFreeTime ? describeFreeTime(text, items, span, now) : describeTime(items, span);
}

function daysOf({ first, last }: Span): readonly DateTime[] {
  const count = Math.min(last.daysSince(first) + 1, mostDays);
  return Array.from({ length: Math.max(count, 1) }, (_, index) => first.addDays(index));
}

const partsOfDay: readonly (readonly [RegExp, from: number, until: number])[] = [
  [/早|上午/, 8, 12],
  [/中午/, 11, 14],
  [/下午/, 13, 18],
  [/晚/, 18, 22],
];
/** How many minutes free time has at least, unless the question says so. Less is a pause. */
const usualLeast = 60;

function describeFreeTime(text: string, items: readonly SentItem[], span: Span, now: DateTime): string {
  const asked = readSaidDates(text, now);
  const { start, end } = asked;
  const slot = start && end && asked.fields.has('length') && !asked.allDay ? { start, end } : null;
  if (slot && /[点:]/.test(text)) return describeSlot(slot, items);
  // The question may say how long it has to be: 周四下午有没有空开一个小时的会.
  const least = slot ? minutesOf(slot) : usualLeast;
  const [, from, until] = partsOfDay.find(([part]) => part.test(text)) ?? [null, 9, 21];
  const days = daysOf(span).flatMap(day => {
    const [start, end] = [day.with({ hour: from }), day.with({ hour: until })];
    if (!end.isAfter(now)) return [];
    const within = { start: start.isAfter(now) ? start : nextHalfHour(now), end };
    const free = freeSpans(within, busyItems(items)).filter(each => minutesOf(each) >= least);
    return [
      {
        day,
        free,
        trips: tripsOn(day, items),
        minutes: free.reduce((sum, each) => sum + minutesOf(each), 0),
      },
    ];
  });
  const best = days.reduce((a, b) => (b.minutes > a.minutes ? b : a), days[0] ?? { day: now, minutes: 0 });
  if (best.minutes === 0) return `这段时间已经排满，没有 ${lengthText(least)}以上的空闲。`;
  const lines = days.map(({ day, free, trips }) => {
    const times = free.length > 0 ? free.map(spanText).join('、') : '已排满';
    return `- ${dayText(day)}：${times}${trips.length > 0 ? `（${trips.join('、')}）` : ''}`;
  });
  const first =
    days.length > 1
      ? `最空的是 **${dayText(best.day)}**，有 ${lengthText(best.minutes)}。空闲时间：`
      : '空闲时间：';
  return `${first}\n\n${lines.join('\n')}`;
}

/** Answers whether a certain time is free: 周二3点到4点有空吗. */
function describeSlot(slot: TimeSpan, items: readonly SentItem[]): string {
  const inTheWay = busyItems(items).filter(
    ({ start, end }) => start.isBefore(slot.end) && end.isAfter(slot.start),
  );
  const time = `${dayText(slot.start)} ${spanText(slot)}`;
  if (inTheWay.length === 0) return `${time} 有空。`;
  return `${time} 已有安排：\n\n${inTheWay.map(item => `- ${spanText(item)} ${item.title}`).join('\n')}`;
}

/** Journeys on a day. An item for one whole day may be a festival; one for several days is a journey. */
function tripsOn(day: DateTime, items: readonly SentItem[]): readonly string[] {
  return items.flatMap(({ title, start, end, allDay }) => {
    const isTrip = allDay && start && end && !start.isSameDay(end);
    return isTrip && start.epochDay <= day.epochDay && end.epochDay >= day.epochDay ? [title] : [];
  });
}

function nextHalfHour(now: DateTime): DateTime {
  return now.with({ minute: now.minute < 30 ? 30 : 60, second: 0, millisecond: 0 });
}

/** A day of the summary, or a month where there would be too many days. */
interface Part {
  readonly first: DateTime;
  readonly last: DateTime;
  readonly name: string;
  readonly label: string;
}

function partsOf(span: Span): readonly Part[] {
  const days = span.last.daysSince(span.first) + 1;
  if (days <= mostDays)
    return daysOf(span).map(day => {
      return { first: day, last: day, name: dayText(day), label: `${day.month}/${day.day}` };
    });
  const parts: Part[] = [];
  for (let first = span.first; !first.isAfter(span.last) && parts.length < mostMonths; ) {
    const next = first.with({ month: first.month + 1, day: 1 });
    const last = next.isAfter(span.last) ? span.last : next.addDays(-1);
    parts.push({ first, last, name: monthText(first), label: `${first.month}月` });
    first = next;
  }
  return parts;
}

function describeTime(items: readonly SentItem[], span: Span): string {
  const isInSpan = ({ start }: Pick<SentItem, 'start'>, { first, last }: Span) =>
    start !== null && start.epochDay >= first.epochDay && start.epochDay <= last.epochDay;
  const busy = busyItems(items).filter(item => isInSpan(item, span));
  const parts = partsOf(span).map(part => {
    const ofPart = busy.filter(item => isInSpan(item, part));
    const minutes = ofPart.reduce((sum, each) => sum + minutesOf(each), 0);
    return { ...part, count: ofPart.length, minutes };
  });
  const used = parts.filter(({ count }) => count > 0);
  const [from, until] = [monthDayText(span.first), monthDayText(span.last)];
  const period = from === until ? from : `${from}至${until}`;
  const done = items.filter(item => item.isDone && isInSpan(item, span)).length;
  const doneText = done > 0 ? `，完成了 ${done} 条待办` : '';
  if (busy.length === 0) return `${period}没有占用时间的安排${doneText}。`;
  const minutes = used.reduce((sum, part) => sum + part.minutes, 0);
  const busiest = used.reduce((a, b) => (b.minutes > a.minutes ? b : a));
  const longest = busy.reduce((a, b) => (minutesOf(b) > minutesOf(a) ? b : a));
  const lines = used.map(part => `- ${part.name}：${part.count} 项，${lengthText(part.minutes)}`);
  return [
    `${period}有 **${busy.length} 项**安排，共 **${lengthText(minutes)}**${doneText}。${used.length > 1 ? `最忙的是 **${busiest.name}**。` : ''}`,
    lines.join('\n'),
    `用时最长的是「${longest.title}」，${lengthText(minutesOf(longest))}。`,
    ...(used.length > 2 ? [chartOf(parts)] : []),
  ].join('\n\n');
}

function chartOf(parts: readonly (Part & { readonly minutes: number })[]): string {
  const series = parts.map(({ label, minutes }) => ({ label, value: hoursOf(minutes) }));
  const title = parts[0]?.first.isSameDay(parts[0].last) ? '每天的安排' : '每月的安排';
  return `\`\`\`chart\n${JSON.stringify({ type: 'bar', title, unit: '小时', series })}\n\`\`\``;
}
