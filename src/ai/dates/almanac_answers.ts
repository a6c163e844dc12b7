import type { DateTime } from '../../base/time/date_time.ts';
import { type DayYiJi, dayYiJi } from '../../calendar_core/almanac/day_activities.ts';
import { dayOfficer } from '../../calendar_core/almanac/day_signs.ts';
import { dayDutyGod } from '../../calendar_core/almanac/duty_gods.ts';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';
import { LunarDate } from '../../calendar_core/lunar/lunar_date.ts';

const words: Readonly<Record<string, string>> = {
  嫁娶: '结婚 婚礼',
  入宅: '搬家 乔迁',
  开市: '开业 开张',
  出行: '旅游 出门',
  动土: '装修 开工',
};
const almanacWords = new Map(
  Object.entries(words).flatMap(([name, others]) => others.split(' ').map(word => [word, name] as const)),
);

/** The almanac's own word for an activity, such as 入宅 for 搬家. */
export function canonicalAlmanacActivity(activity: string): string {
  const word = activity.trim();
  return almanacWords.get(word) ?? word;
}

/** Describes the almanac of a day in Markdown, and whether the day suits an activity. */
export function formatAlmanacAnswer(date: DateTime, activity: string): string {
  const lunar = LunarDate.fromSolar(date);
  const title = `### ${keyAndWeekday(date)} 老黄历`;
  if (!lunar) return title;
  const { yearGanzhi, monthGanzhi, dayGanzhi } = lunar;
  const { yi, ji } = dayYiJi(lunar);
  const lines = [
    title,
    `- 农历：${lunar.monthDayText}`,
    `- 干支：${yearGanzhi}年 ${monthGanzhi}月 ${dayGanzhi}日`,
    `- 值神：${dayDutyGod(lunar)} · ${dayOfficer(lunar)}日`,
    `- 宜：${listText(yi, '诸事不宜')}`,
    `- 忌：${listText(ji, '诸事不忌')}`,
  ];
  const name = canonicalAlmanacActivity(activity);
  return [...lines, ...(name ? ['', verdictText(name, { yi, ji })] : [])].join('\n');
}

const mostListed = 12;

export interface AuspiciousSearch {
  /** The activity, in the almanac's own word. */
  readonly activity: string;
  readonly start: DateTime;
  readonly end: DateTime;
  readonly isOnlyWeekends: boolean;
}

export function formatAuspiciousDays(search: AuspiciousSearch, days: readonly DateTime[]): string {
  const { activity, start, end, isOnlyWeekends } = search;
  const found =
    days.length === 0
      ? [`这段时间内没有筛到明显宜${activity}的日子。`, '可以换一个更长的时间范围，或放宽到工作日一起看。']
      : [`共找到 ${days.length} 天`, ...days.slice(0, mostListed).map(auspiciousDayText)];
  const others = days.length - mostListed;
  return [
    `### ${start.formatDateKey()} 到 ${end.formatDateKey()} 宜${activity}的日子`,
    ...(isOnlyWeekends ? ['- 已按周末筛选'] : []),
    ...found.map(line => `- ${line}`),
    ...(others > 0 ? [`- 其余 ${others} 天可继续缩小范围后再查。`] : []),
  ].join('\n');
}

function auspiciousDayText(date: DateTime): string {
  return `${keyAndWeekday(date)} · 农历${LunarDate.fromSolar(date)?.monthDayText ?? ''}`;
}

function keyAndWeekday(date: DateTime): string {
  return `${date.formatDateKey()} ${weekdayLabel(date.weekday, '周')}`;
}

function listText(names: readonly string[], none: string): string {
  return names.filter(name => name !== '无').join('、') || none;
}

function verdictText(activity: string, { yi, ji }: DayYiJi): string {
  if (yi.includes(activity) && !ji.includes(activity)) return `这一天适合${activity}，可以优先考虑。`;
  const isForbidden = [...yi, ...ji].includes('诸事不宜') || ji.includes('馀事勿取') || ji.includes(activity);
  return isForbidden
    ? `这一天不太适合${activity}，建议换个日子。`
    : `黄历里没有明确写到${activity}，属于中性日，建议结合你的实际安排再判断。`;
}
