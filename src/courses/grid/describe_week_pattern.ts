import { type WeekPattern, weekPatternOf } from '../data/week_mask.ts';

const patternNames: Partial<Record<WeekPattern, string>> = { every: '每周', odd: '单周', even: '双周' };

/** In which weeks a lesson is held: 每周, 单周, 双周 or "1、2、5周". */
export function describeWeekPattern(mask: string): string {
  const weeks = [...mask].flatMap((held, at) => (held === '1' ? [at + 1] : []));
  if (weeks.length === 0) return '未设置周次';
  return patternNames[weekPatternOf(mask)] ?? `${weeks.join('、')}周`;
}
