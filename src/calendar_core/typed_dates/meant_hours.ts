import type { NamedTime } from './time_rules.ts';

/** What is done tells the part of the day that nobody names. */
const inMorning = /起床|晨|日出|早[饭餐起读操]/;
const inEvening = /(?<!最)晚(?:[饭餐宴会课班场托]|自习|高峰)|夜[宵跑班市场]|(?<!午)睡觉?(?!醒)|熄灯/;
const atNoonOrEvening = /吃饭|聚餐|火锅|烧烤|喝酒|电影/;
const startsEarly = /闹钟|出发|赶(?:早|飞机|火车|高铁)/;

/**
 * By how many hours a time is later than its number says, the likeliest first: nobody means the night by 3点. `now` is given
 * on the day itself, where the first one that is still to come is meant.
 */
export function hoursLater(
  { bareHour: hour }: NamedTime,
  deed: string,
  now: { readonly hour: number } | null,
): readonly (0 | 12)[] {
  if (hour === undefined || inMorning.test(deed)) return [0];
  if (hour >= 5 && inEvening.test(deed)) return [12];
  if (hour < 7) {
    const mayBeEarly = (now && now.hour < 5) || (hour >= 4 && startsEarly.test(deed));
    return mayBeEarly ? [0, 12] : [12];
  }
  if (hour < 9 && atNoonOrEvening.test(deed)) return [12];
  return hour < 8 || (hour < 9 && now && now.hour >= 12) ? [0, 12] : [0];
}
