import type { LunarDate } from '../lunar/lunar_date.ts';

const dutyGods = [
  '青龙',
  '明堂',
  '天刑',
  '朱雀',
  '金匮',
  '天德',
  '白虎',
  '玉堂',
  '天牢',
  '玄武',
  '司命',
  '勾陈',
];
const luckyGods = new Set(['青龙', '明堂', '金匮', '天德', '玉堂', '司命']);

/** The path of the good gods (黄道) or that of the bad ones (黑道). */
export type DutyPath = '黄道' | '黑道';

/**
 * The god of a day in its month, or of an hour in its day. In a month of 寅 or 申 the first of them is on duty on 子, and
 * two branches later in each month that follows.
 */
function dutyGod(branchIndex: number, ofBranchIndex: number): string {
  const offset = 4 - 2 * (ofBranchIndex % 6);
  return dutyGods[(branchIndex + offset + 12) % 12] ?? '';
}

export function dutyGodPath(god: string): DutyPath {
  return luckyGods.has(god) ? '黄道' : '黑道';
}

export function dayDutyGod({ dayGanzhi, monthGanzhi }: LunarDate): string {
  return dutyGod(dayGanzhi.branchIndex, monthGanzhi.branchIndex);
}

/** The god of a double hour. From 23:00 on, the hour belongs to the next day. */
export function hourDutyGod({ hourGanzhi, dayGanzhiAtTime }: LunarDate): string {
  return dutyGod(hourGanzhi.branchIndex, dayGanzhiAtTime.branchIndex);
}
