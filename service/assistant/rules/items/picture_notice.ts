/*
 * Reads a few short lines as one appointment, or gives null. Lines are sorted by their label, or
 * by their look where they have none, into times, a place and titles. The times are then read
 * together, and without a start and a title there is no result.
 */
import { readSpans } from '../../../../src/ai/words/named_spans.ts';
import { readSaidDates, type SaidDates } from '../../../../src/ai/words/said_dates.ts';
import { withoutSpans } from '../../../../src/ai/words/without_spans.ts';
import type { DateTime } from '../../../../src/base/time/date_time.ts';

export interface Notice {
  readonly title: string;
  readonly said: SaidDates;
  readonly location: string | undefined;
}

const mostLines = 10;
const longestLine = 30;
const label = /^(?<name>[一-龥]{2,5}|地\s*点|时\s*间)\s*[:：]\s*|^(?<bare>日期|时间|地点|地址)\s+/;
const ofTime = /日期|时间|^时\s*间/;
const ofPlace = /地[点址]|^地\s*点|会场|场地/;
const ofTitle = /主题|名称|事项|标题|片名|活动/;
/** Where something is, and no name of it. */
const somePlace =
  /^(?!.*(?:大会|讲座|比赛|活动)$).*(?:[厅室堂楼馆店院站园场]|中心|广场|酒店|大厦|小区|公司|\d+[层号栋楼座室]|[a-z]座)(?:[a-z]?\d+[室号座]?|[\d排座号\s]+)?$/i;
/** Says what kind of paper it is. What it is about stands in the next line. */
const heading = /^(?:讲座|电影票|门票|入场券|通知|公告|邀请函?|请柬|活动|会议通知|活动通知|温馨提示)$/;

/** A short notice with one appointment, whose lines each say a part of it. Null for anything else. */
export function readNotice(text: string, now: DateTime): Notice | null {
  const lines = text
    .split('\n')
    .map(line => line.trim())
    .filter(Boolean);
  const isShort =
    lines.length > 1 &&
    lines.length <= mostLines &&
    lines.every(line => line.length <= longestLine && !/[。；]|[，,]$/.test(line));
  if (!isShort) return null;

  const times: string[] = [];
  const titles: string[] = [];
  let location: string | undefined;
  let named: string | undefined;
  for (const line of lines) {
    // 时间： arrives in name and 时间 before a space in bare; the default makes one of both. A line
    // without a label has ''.
    const { name = '', bare = name } = label.exec(line)?.groups ?? {};
    const value = line.replace(label, '');
    const { spans } = readSaidDates(value, now);
    // Brackets, weekdays and 开始 count for nothing, so a date with at most one other character
    // beside it is a time even without a label.
    const rest = withoutSpans(value, spans).replace(/[\s()（）开始]|周.|星期./g, '');
    if (ofTime.test(bare) || (spans.length > 0 && rest.length < 2)) times.push(value);
    else if (ofPlace.test(bare)) location = value;
    else if (ofTitle.test(bare)) named = value;
    else if (bare === '' && somePlace.test(value)) location ??= value;
    else if (bare === '') titles.push(value);
  }
  // A day that is said twice counts once. Two different days, or none, give null below.
  const days = new Set(times.flatMap(time => readSpans(time, now.date)).map(({ first }) => first.epochDay));
  const said = days.size === 1 ? readSaidDates(times.join(' '), now) : null;
  // With 讲座 above 人工智能入门 the second line is the title. A heading is taken when nothing else is
  // left.
  const title = named ?? titles.find(line => !heading.test(line)) ?? titles[0];
  return said?.start && title
    ? { title: title.replace(/(?<=.{2})(?:的?通知|邀请函?)$/, ''), said, location }
    : null;
}
