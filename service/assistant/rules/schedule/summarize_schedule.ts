/*
 * Tells in words when there is free time, or how much time the items of a period took. The span
 * named in the text, or a week by default, is split into days. For each day the free stretches or
 * the busy items are measured in minutes, and these sums give the headline and the line of each
 * day. Free time is counted from now on, while the look back also counts finished items and adds a
 * chart when more than two days are in use.
 */
import type { JsonObject } from '../../../../src/base/text/json_object.ts';
import type { DateTime } from '../../../../src/base/time/date_time.ts';
import { dayText, monthDayText } from '../../../../src/calendar_core/days/date_texts.ts';
import { kindOfRequest } from '../intention/request_kinds.ts';
import { readSentItems, type SentItem } from '../items/sent_items.ts';
import { readSpans, type Span } from '../named_spans.ts';
import type { Question } from '../question.ts';
import { busyItems, freeSpans, hoursOf, lengthText, minutesOf, spanText } from './busy_times.ts';

const mostDays = 31;

/** Where the time went, or when there is some left. */
export function summarizeSchedule({ text, now }: Question, { calendarData }: JsonObject): string {
  const items = readSentItems(calendarData);
  const isAboutFreeTime = kindOfRequest(text, now) === 'free';
  const today = now.date;
  const spans = readSpans(text, today);
  // Both defaults are seven days with today included: free time looks ahead, spent time looks
  // back.
  const usual = isAboutFreeTime
    ? { first: today, last: today.addDays(6) }
    : { first: today.addDays(-6), last: today };
  // Several spans become one, from the start of the first to the end of the last, with the days
  // between them.
  const span = { first: spans[0]?.first ?? usual.first, last: spans.at(-1)?.last ?? usual.last };
  return isAboutFreeTime ? describeFreeTime(text, items, span, now) : describeTime(items, span);
}

function daysOf({ first, last }: Span): readonly DateTime[] {
  // Both ends count: from the 3rd to the 5th is 2 + 1 = 3 days. A span that ends before it starts
  // still gives its first day.
  const count = Math.min(last.daysSince(first) + 1, mostDays);
  return Array.from({ length: Math.max(count, 1) }, (_, index) => first.addDays(index));
}

/**
 * Hours from and until which a part of the day is searched. The first row that fits counts; a text
 * without such a word gets 9 to 21.
 */
const partsOfDay: readonly (readonly [RegExp, from: number, until: number])[] = [
  [/早|上午/, 8, 12],
  [/中午/, 11, 14],
  [/下午/, 13, 18],
  [/晚/, 18, 22],
];
/** Less is a pause. */
const leastMinutes = 60;

function describeFreeTime(text: string, items: readonly SentItem[], span: Span, now: DateTime): string {
  const [, from, until] = partsOfDay.find(([part]) => part.test(text)) ?? [null, 9, 21];
  const days = daysOf(span).flatMap(day => {
    const [start, end] = [day.with({ hour: from }), day.with({ hour: until })];
    // A day whose hours are over is left out, so that it does not show up as full.
    if (!end.isAfter(now)) return [];
    const within = { start: start.isAfter(now) ? start : nextHalfHour(now), end };
    // Short gaps go before the minutes are summed, so a day with many of them does not look like
    // the emptiest.
    const free = freeSpans(within, busyItems(items)).filter(each => minutesOf(each) >= leastMinutes);
    return [
      {
        day,
        free,
        trips: tripsOn(day, items),
        minutes: free.reduce((sum, each) => sum + minutesOf(each), 0),
      },
    ];
  });
  // On a tie the earlier day stays. If all days were left out, the stand-by with 0 minutes leads
  // to the answer that nothing is free.
  const best = days.reduce((a, b) => (b.minutes > a.minutes ? b : a), days[0] ?? { day: now, minutes: 0 });
  if (best.minutes === 0) return '这段时间已经排满，没有一小时以上的空闲。';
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

/** A whole day may be a festival; several of them are a journey. */
function tripsOn(day: DateTime, items: readonly SentItem[]): readonly string[] {
  return items.flatMap(({ title, start, end, allDay }) => {
    const isTrip = allDay && start && end && !start.isSameDay(end);
    // Both the first and the last day of the journey count.
    return isTrip && start.epochDay <= day.epochDay && end.epochDay >= day.epochDay ? [title] : [];
  });
}

function nextHalfHour(now: DateTime): DateTime {
  // 10:10 becomes 10:30, and 10:40 becomes 11:00, which counts on the 60 minutes being carried
  // into the next hour. At exactly 10:30 the result is 11:00 too.
  return now.with({ minute: now.minute < 30 ? 30 : 60, second: 0, millisecond: 0 });
}

function describeTime(items: readonly SentItem[], span: Span): string {
  const busy = busyItems(items);
  const days = daysOf(span).map(day => {
    // An item belongs wholly to the day on which it starts, also when it runs past midnight.
    const ofDay = busy.filter(({ start }) => start.isSameDay(day));
    return { day, ofDay, minutes: ofDay.reduce((sum, each) => sum + minutesOf(each), 0) };
  });
  const used = days.filter(({ ofDay }) => ofDay.length > 0);
  const count = used.reduce((sum, { ofDay }) => sum + ofDay.length, 0);
  const period = `${monthDayText(span.first)}至${monthDayText(span.last)}`;
  const isInSpan = ({ start }: SentItem) =>
    start !== null && start.epochDay >= span.first.epochDay && start.epochDay <= span.last.epochDay;
  const done = items.filter(item => item.isDone && isInSpan(item)).length;
  const doneText = done > 0 ? `，完成了 ${done} 个待办` : '';
  // Without this return the reduce below could meet an empty list, on which it throws for want of
  // a first value.
  if (count === 0) return `${period}没有占用时间的安排${doneText}。`;
  const minutes = used.reduce((sum, day) => sum + day.minutes, 0);
  const longest = busy.reduce((a, b) => (minutesOf(b) > minutesOf(a) ? b : a));
  const lines = used.map(
    ({ day, ofDay, minutes }) => `- ${dayText(day)}：${ofDay.length} 项，${lengthText(minutes)}`,
  );
  return [
    `${period}有 **${count} 项**安排，共 **${lengthText(minutes)}**${doneText}。`,
    lines.join('\n'),
    `用时最长的是「${longest.title}」，${lengthText(minutesOf(longest))}。`,
    ...(used.length > 2 ? [chartOf(days)] : []),
  ].join('\n\n');
}

/**
 * Takes all days of the span, also those without items, so that the gaps between busy days stay
 * visible. The result is a fenced block marked chart with JSON in it, and the values are hours,
 * not minutes.
 */
function chartOf(days: readonly { readonly day: DateTime; readonly minutes: number }[]): string {
  const series = days.map(({ day, minutes }) => ({
    label: `${day.month}/${day.day}`,
    value: hoursOf(minutes),
  }));
  return `\`\`\`chart\n${JSON.stringify({ type: 'bar', title: '每天的安排', unit: '小时', series })}\n\`\`\``;
}
