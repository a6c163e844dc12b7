import type { DateTime } from '../../base/time/date_time.ts';
import { week } from '../../calendar_core/typed_dates/weekday_lists.ts';
import { readSaidDates } from './said_dates.ts';
import { withoutSpans } from './without_spans.ts';

/** A line with names of columns: 日期 时间 科目 地点. */
export const columnNames = /^(?!.*\d)(?=.*[\s|]).*(?:日期|时间)(?=[\s|]|$)/;

/** Whether a text has days or times side by side: nobody can tell from its lines what stands below them. */
export function isTable(text: string, now: DateTime): boolean {
  const lines = text.split('\n');
  return lines.length > 1 && lines.some(line => isHead(line, now));
}

/** Whether a line is the head of such a table: 姓名 周一 周二 周三, 日期 早班 晚班. 3月15日 周一 8:00 监考 is none. */
function isHead(line: string, now: DateTime): boolean {
  const kinds = line.split(/[\s|]+/).map(cell => {
    const { spans, fields } = readSaidDates(cell, now);
    if (/^(?:[早中晚白夜]|[大小]夜)班$/.test(cell)) return 'shift';
    if (spans.length === 0 || withoutSpans(cell, spans) !== '') return '';
    if (/^(?:[上中下]午|晚上|早上)$/.test(cell)) return 'part';
    return new RegExp(week).test(cell) ? 'weekday' : fields.has('day') ? 'day' : 'time';
  });
  const counts = ['shift', 'part', 'weekday', 'day', 'time'].map(
    kind => kinds.filter(each => each === kind).length,
  );
  const [days = 0, times = 0] = counts.slice(3);
  // Two times may be those at which a train leaves and arrives: 08:00 12:38.
  return Math.max(...counts.slice(0, 4), times - 1) > 1 && Math.min(days, times) === 0;
}
