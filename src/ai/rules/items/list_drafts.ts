import type { DateTime } from '../../../base/time/date_time.ts';
import { readSaidDates } from '../../words/said_dates.ts';
import { columnNames } from '../../words/tables.ts';
import { titleOf } from './said_title.ts';
import { isNothingNew, readNear, readSaidItems, type SaidItem, withDetail } from './sentence_drafts.ts';

export const listMark =
  /^\s*(?:[-*•·□☐]|\[\s?\]|\d{1,2}[.、)）](?!\d)|[（(]\d{1,2}[)）]|[①-⑳]|[一二三四五六七八九十]{1,3}、)\s*/;

interface Heading {
  readonly day: DateTime | null;
  readonly lastDay: DateTime | null;
  readonly title: string;
  /** Whether the lines below are items without a day or time of their own. */
  readonly isOfItems: boolean;
}

/** Reads the items of several lines. A heading gives its day to all rows below it, until the next one. */
export function readLines(text: string, now: DateTime): readonly SaidItem[] {
  const written = text.split('\n').filter(line => line.trim() !== '' && !columnNames.test(line.trim()));
  const lines: string[] = [];
  for (const line of written) {
    // A time may stand in the line above what takes place then, such as 8:30-10:30.
    const isBelowTime = saysTimeAlone(lines.at(-1) ?? '', now) && !readSaidDates(line, now).start;
    lines.push(isBelowTime ? `${lines.pop()} ${line.trim()}` : line);
  }
  if (lines.length < 2) return readSaidItems(lines[0] ?? '', now);
  const dated = lines.filter(line => readSaidDates(line, now).start);
  const days = dated.filter(line => readSaidDates(line, now).fields.has('day'));
  const found: SaidItem[] = [];
  let about = '';
  // The only day may also stand below what takes place then: 时间：1月16日.
  let heading = days.length === 1 ? headingOf(days[0] ?? '', '', null, now) : null;
  for (const [index, line] of lines.entries()) {
    const own = headingOf(line, lines[index + 1] ?? '', heading?.day ?? null, now);
    heading = own ?? heading;
    if (own) continue;
    const rows = readSaidItems(line.replace(listMark, ''), now, heading?.day ?? found.at(-1)?.said.start);
    const last = found.at(-1);
    const details = heading?.title.replace(/^(?:安排|日程|行程|计划|待办)$/, '') || about || undefined;
    if (heading?.isOfItems && rows.every(({ said }) => !said.start) && !listWords.test(line.trim())) {
      const said = { start: heading.day, end: heading.lastDay, allDay: heading.day !== null };
      found.push(...rows.map(row => ({ ...row, details, said: { ...row.said, ...said } })));
    } else if (dated.length === 0 || listMark.test(line) || rows.some(({ said }) => said.start)) {
      found.push(...rows.map(row => ({ ...row, details: row.details ?? details })));
    } else if (last) found[found.length - 1] = withDetail(last, line.trim());
    else about = [about, ...rows.map(({ title }) => title)].filter(Boolean).join('，');
  }
  return found
    .filter(({ said }) => !said.start?.isBefore(now.date))
    .map(each => ({ ...each, title: each.title.replace(/(?<=.{2})(?:时间|日期)$/, '') }));
}

function saysTimeAlone(line: string, now: DateTime): boolean {
  const { spans, fields, allDay } = readSaidDates(line, now);
  return fields.has('time') && !allDay && titleOf(line, spans) === '';
}

const listWords = /(?:安排|计划|日程|待办|清单|列表|名单|流程|行程|表)$/;

/**
 * Reads a line as a heading, such as 3月15日, 明天：, 下周安排, or 9月18日家长会后单独约谈 above rows with only times. Null for all other
 * lines.
 */
function headingOf(line: string, next: string, day: DateTime | null, now: DateTime): Heading | null {
  const said = readNear(line, now, day);
  const title = titleOf(line, said.spans).replace(/^(?:活动)?(?:时间|日期)[:：]?$/, '');
  if (!said.start && !/[:：]\s*$/.test(line)) return null;
  const isGreeting = isNothingNew.test(title);
  if (!said.start)
    return { day: null, lastDay: null, title: isGreeting ? '' : title, isOfItems: !isGreeting };
  const below = readSaidDates(next, now);
  const isTimed = below.fields.has('time') && !below.fields.has('day') && !below.recurrence;
  const isWithin = below.start === null || (said.end?.isAfter(said.start) ?? false);
  const isOfItems = title === '' || (listWords.test(title) && isWithin && next !== '');
  return said.allDay && (isOfItems || isTimed)
    ? { day: said.start, lastDay: said.end, title, isOfItems }
    : null;
}
