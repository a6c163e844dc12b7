import { DateTime } from '../../../base/time/date_time.ts';
import type { WorkStateSnapshot } from '../../../calendar_core/days/work_state_snapshot.ts';
import { festivalWindowOf } from '../../../calendar_core/festivals/festival_windows.ts';

/** Statutory days off that belong together. */
export interface HolidayPeriod {
  readonly name: string;
  readonly firstDay: DateTime;
  readonly lastDay: DateTime;
  readonly days: readonly DateTime[];
  /** The workdays that make up for these days off. */
  readonly makeUpWorkdays: readonly DateTime[];
}

/**
 * For each make-up workday a day of the holiday that it belongs to, as each year's announcement says. Another holiday
 * may be nearer.
 */
export const announcedHolidays: Readonly<Record<string, string>> = {
  20250126: '20250129',
  20250208: '20250129',
  20250427: '20250501',
  20250928: '20251001',
  20251011: '20251001',
  20260104: '20260101',
  20260214: '20260217',
  20260228: '20260217',
  20260509: '20260501',
  20260920: '20261001',
  20261010: '20261001',
  20270131: '20270206',
  20270214: '20270206',
  20270508: '20270501',
  20270926: '20271001',
  20271009: '20271001',
};

type Group = readonly [DateTime, ...DateTime[]];

/** The holidays of a year in their order. None for a year whose days off are not published. */
export function buildHolidayPeriods(
  { days }: Pick<WorkStateSnapshot, 'days'>,
  year: number,
): readonly HolidayPeriod[] {
  const keys = [...days.keys()].filter(key => key.startsWith(String(year))).sort();
  const daysOf = (mark: string) =>
    keys.filter(key => days.get(key) === mark).flatMap(key => DateTime.parse(key) ?? []);
  const groups = groupDaysOff(daysOf('休'));
  const makeUpWorkdays = daysOf('班').map(day => ({ day, group: groupOfWorkday(groups, day) }));
  return groups.map(group => ({
    name: holidayPeriodName(group),
    firstDay: group[0],
    lastDay: lastOf(group),
    days: group,
    makeUpWorkdays: makeUpWorkdays.filter(found => found.group === group).map(({ day }) => day),
  }));
}

/** Puts days off together that belong to one holiday. A weekend may lie between them. */
function groupDaysOff(daysOff: readonly DateTime[]): readonly Group[] {
  const groups: [DateTime, ...DateTime[]][] = [];
  for (const day of daysOff) {
    const group = groups.at(-1);
    if (group && day.daysSince(lastOf(group)) <= 3) group.push(day);
    else groups.push([day]);
  }
  return groups;
}

function groupOfWorkday(groups: readonly Group[], workday: DateTime): Group | null {
  const holiday = DateTime.parse(announcedHolidays[workday.formatDateKey().replaceAll('-', '')] ?? '');
  return (
    (holiday && nearestGroup(groups, holiday, 7)) ??
    groups.find(group => distance(group, workday) <= 5) ??
    null
  );
}

function nearestGroup(groups: readonly Group[], day: DateTime, mostDays: number): Group | null {
  const [nearest] = [...groups].sort((a, b) => distance(a, day) - distance(b, day));
  return nearest && distance(nearest, day) <= mostDays ? nearest : null;
}

/** How many days there are between a day and a group; 0 within it. */
function distance(group: Group, day: DateTime): number {
  return Math.max(group[0].daysSince(day), day.daysSince(lastOf(group)), 0);
}

function lastOf(group: Group): DateTime {
  return group.at(-1) ?? group[0];
}

/** The name of a holiday. Where two great festivals fall into one, the first of them names it. */
function holidayPeriodName(group: Group): string {
  const { month, day } = group[0];
  if (month === 12 && day >= 29) return '元旦';
  for (const date of group) {
    const name = periodNames[festivalWindowOf(date)?.holiday ?? ''];
    if (name) return name;
  }
  return '假日';
}

/** The names of holidays by what one of their days is called. */
const periodNames: Readonly<Record<string, string>> = {
  元旦: '元旦',
  除夕: '春节',
  春节: '春节',
  元宵: '元宵节',
  清明: '清明节',
  五一: '劳动节',
  端午: '端午节',
  中秋: '中秋节',
  国庆: '国庆节',
  中秋·国庆: '国庆节',
};
