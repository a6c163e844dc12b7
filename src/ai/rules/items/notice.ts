import type { DateTime } from '../../../base/time/date_time.ts';
import { readSpans } from '../../words/named_spans.ts';
import { endOfPlace, placeLabel } from '../../words/places.ts';
import { readSaidDates, type SaidDates } from '../../words/said_dates.ts';
import { withoutSpans } from '../../words/without_spans.ts';
import { titleOf } from './said_title.ts';

export interface Notice {
  readonly title: string;
  readonly said: SaidDates;
  readonly location: string | undefined;
}

const someLabel = '时间|日期|地点|地址|会议室|主题|会议主题|会议名称|活动名称|名称|事项|标题|内容';
/** The place before a label within a line: 地点：3楼 主题：季度总结. */
const beforeLabel = new RegExp(`[\\s,，。;；]*(?<![一-龥])(?=(?:${someLabel})\\s*[:：])`, 'g');
const label = /^(?<name>[一-龥]{2,5}|地\s*点|时\s*间)\s*[:：]\s*|^(?<bare>日期|时间|地点|地址)\s+/;
const ofTime = /(?:日期|时\s*间)$/;
const ofPlace = new RegExp(String.raw`${placeLabel}|^地\s*点`);
const ofTitle = /主题|名称|事项|标题|片名|活动|科室|项目/;
/** Words that say where something is. They are no title. */
const somePlace = new RegExp(
  String.raw`^(?!.*(?:大会|讲座|比赛|活动)$).*${endOfPlace}(?:[a-z]?\d+[室号座]?|[\d排座号\s]+)?$`,
  'i',
);
/** Says what kind of paper it is. The next line says what it is about. */
const heading = /^(?:讲座|电影票|门票|入场券|通知|公告|邀请函?|请柬|活动|会议通知|活动通知|温馨提示)$/;
/** An announcement such as 关于召开2027年1月家长会的通知, with 兹定于 below it. */
const announcement = /^关于(?:召开|举办|举行|开展|组织)?(?<subject>.{2,40})的(?:通知|公告)\n/;
const longestTitle = 40;

/** Reads a notice with one appointment, of which each line says a part. Null for any other text. */
export function readNotice(text: string, now: DateTime): Notice | null {
  const lines = text
    .replace(beforeLabel, '\n')
    .split('\n')
    .map(line => line.trim())
    .filter(Boolean);
  const { subject } = announcement.exec(text)?.groups ?? {};
  const titles: string[] = [];
  let times = '';
  let location: string | undefined;
  let named = subject && titleOf(subject, readSaidDates(subject, now).spans);
  for (const line of lines) {
    const { name = '', bare = name } = label.exec(line)?.groups ?? {};
    // The two times of a train are those at which it leaves and arrives: 08:00 12:38.
    const value = line.replace(label, '').replace(/(?<=:\d\d)\s+(?=\d\d?:\d\d)/, '-');
    const { spans, start, fields } = readSaidDates(value, now);
    const rest = withoutSpans(value, spans).replace(/[\s()（）开始]|周.|星期./g, '');
    if (subject ? /定于|将于/.test(line) : ofTime.test(bare) || (start && rest.length < 2 && bare === ''))
      // The time may stand above its day.
      times = fields.has('day') ? `${value} ${times}` : `${times} ${value}`;
    else if (ofPlace.test(bare)) location = value;
    else if (ofTitle.test(bare)) named ??= value;
    // Another line with a time: there is more than one appointment.
    else if (start && !subject) return null;
    else if (bare === '' && somePlace.test(value)) location ??= value;
    else if (bare === '') titles.push(value.replace(/^【(.+)】$/, '$1'));
  }
  const said = readSaidDates(times, now);
  const days = new Set(readSpans(times, now.date).map(({ first }) => first.epochDay));
  const title = named || (titles.find(line => !heading.test(line)) ?? titles[0]);
  if (
    days.size > 1 ||
    lines.length < 2 ||
    !said.start ||
    said.start.isBefore(now.date) ||
    !title ||
    title.length > longestTitle
  )
    return null;
  return { title: title.replace(/(?<=.{2})(?:的?通知|邀请函?)$/, ''), said, location };
}
