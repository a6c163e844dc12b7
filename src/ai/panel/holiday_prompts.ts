import type { DateTime } from '../../base/time/date_time.ts';
import type { HolidayItem } from '../../calendar_core/festivals/holiday_item.ts';
import { holidayDatesInYear } from '../../calendar_core/festivals/holiday_rule.ts';

export interface HolidayPrompts {
  /** Asks how to make the most of the days off around the holiday. */
  readonly leave: string;
  /** Asks which days around the holiday are working days in exchange. */
  readonly makeup: string;
  readonly date: string;
}

const names = ['元旦', '春节', '清明', '劳动节', '端午', '中秋', '国庆'];

/** Writes questions about the public holiday that comes next. */
export function buildHolidayPrompts(holidays: readonly HolidayItem[], today: DateTime): HolidayPrompts {
  const offered = holidays.filter(
    holiday => holiday.enable && holiday.type !== 'remember' && names.some(name => isCalled(holiday, name)),
  );
  const coming = [today.year, today.year + 1]
    .flatMap(year => offered.flatMap(holiday => datesOf(holiday, year)))
    .filter(({ date }) => !date.isBefore(today))
    .sort((a, b) => a.date.compareTo(b.date));
  const [next, following] = coming;
  if (!next) return promptsAbout('下一个节假日');
  const name = holidayPromptName(next.holiday);
  const isOneBreak =
    following !== undefined &&
    isCalled(next.holiday, '中秋') &&
    isCalled(following.holiday, '国庆') &&
    following.date.daysSince(next.date) <= 14;
  return {
    ...promptsAbout(name),
    ...(isOneBreak && { leave: '中秋、国庆连休怎么拼？最多能休几天' }),
    date: `${next.date.year === today.year ? '今年' : '明年'}${name}是哪天`,
  };
}

function promptsAbout(name: string): HolidayPrompts {
  return {
    leave: `${name}怎么拼假，最多能休几天`,
    makeup: `${name}前后哪天需要补班`,
    date: `${name}是哪天`,
  };
}

function datesOf(holiday: HolidayItem, year: number) {
  return holidayDatesInYear(holiday, year).map(date => ({ holiday, date }));
}

function isCalled({ name, shortName }: HolidayItem, part: string): boolean {
  return name.includes(part) || shortName.includes(part);
}

function holidayPromptName({ name, shortName }: HolidayItem): string {
  const short = shortName.trim();
  if (short === '五一') return '劳动节';
  if (short === '十一') return '国庆';
  return short !== '' && short.length <= 4 ? short : name.trim();
}
