import type { LunarDate } from '../lunar/lunar_date.ts';

/** The mansions of a week, from Sunday to Saturday, for days of the branches 申子辰, 巳酉丑, 寅午戌 and 亥卯未. */
const mansionsOfWeek = ['虚毕翼箕奎鬼氐', '房危觜轸斗娄柳', '星心室参角牛胃', '昴张尾壁井亢女'];

/** Element, animal and luck of each mansion. */
const mansions: Readonly<Record<string, string>> = {
  角: '木蛟吉',
  亢: '金龙凶',
  氐: '土貉凶',
  房: '日兔吉',
  心: '月狐凶',
  尾: '火虎吉',
  箕: '水豹吉',
  斗: '木獬吉',
  牛: '金牛凶',
  女: '土蝠凶',
  虚: '日鼠凶',
  危: '月燕凶',
  室: '火猪吉',
  壁: '水獝吉',
  奎: '木狼凶',
  娄: '金狗吉',
  胃: '土彘吉',
  昴: '日鸡凶',
  毕: '月乌吉',
  觜: '火猴凶',
  参: '水猿吉',
  井: '木犴吉',
  鬼: '金羊凶',
  柳: '土獐凶',
  星: '日马凶',
  张: '月鹿吉',
  翼: '火蛇凶',
  轸: '水蚓吉',
};

/** The mansion in which the moon is said to stand: 毕月乌. */
export function lunarMansion({ dayGanzhi, solar }: LunarDate): {
  readonly name: string;
  readonly luck: string;
} {
  const mansion = mansionsOfWeek[dayGanzhi.branchIndex % 4]?.charAt(solar.weekday % 7) ?? '';
  const signs = mansions[mansion] ?? '';
  return { name: mansion + signs.slice(0, 2), luck: signs.slice(2) };
}
