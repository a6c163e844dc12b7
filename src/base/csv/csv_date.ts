import { DateTime } from '../time/date_time.ts';

/** Turns dates as Chinese spreadsheets save them (26年1月5日) into 2026/1/5. Other texts stay as they are. */
export function plainCsvDate(text: string): string {
  return text.replace(
    /^(\d{4}|\d\d)年(\d{1,2})月(\d{1,2})日/,
    (_, year: string, month: string, day: string) => {
      const century = year.length === 4 ? '' : Number(year) < 70 ? '20' : '19';
      return `${century}${year}/${month}/${day}`;
    },
  );
}

/** Reads 2024-05-01 09:30, and 2024/5/1 9:30:00 or 24年5月1日 as spreadsheets write it. Null for anything else. */
export function parseCsvDateTime(text: string): DateTime | null {
  const parts = /^(\d{4})[-/.](\d{1,2})[-/.](\d{1,2})(?:[ T]+(\d{1,2}):(\d{2})(?::\d{2})?)?$/.exec(
    plainCsvDate(text),
  );
  if (!parts) return null;
  const [year = 0, month = 0, day = 0, hour = 0, minute = 0] = parts.slice(1).map(part => Number(part ?? 0));
  const date = DateTime.wall(year, month, day, hour, minute);
  const isReal = date.month === month && date.day === day && date.hour === hour && date.minute === minute;
  return isReal ? date : null;
}
