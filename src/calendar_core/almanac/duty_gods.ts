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

/** They begin with the day of a month's own branch, and with the hour of a day's. */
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

/** Of a double hour. From 23:00 on it counts from the next day. */
export function hourDutyGod({ hourGanzhi, dayGanzhiAtTime }: LunarDate): string {
  return dutyGod(hourGanzhi.branchIndex, dayGanzhiAtTime.branchIndex);
}
