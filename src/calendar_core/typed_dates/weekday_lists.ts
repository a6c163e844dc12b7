import { weekdayIndexOf } from './numerals.ts';

export const week = '(?:周|星期|礼拜)';
export const weekdayCharacter = '[一二三四五六日天]';
export const and = String.raw`\s*[、,，和及与]\s*`;
export const range = String.raw`\s*(?:[-~]|到|至)+\s*`;
const joint = `(?:${and}|${range})`;

/**
 * 一三五, 一、周三, 一到周五 after 周. A later number may belong to what follows, as in 周二三点 or 周一二十人.
 */
export const weekdayList =
  `(?<days>${weekdayCharacter}(?!次|趟|遍)` +
  `(?:${joint}?(?!一大?早(?!上))${weekdayCharacter}(?![点:十刻分号月年个次趟遍])` +
  String.raw`|(?:${joint}|\s*)每?${week}${weekdayCharacter})*)`;

/** 1 Monday to 7 Sunday, in ascending order. Empty for a stretch over the end of the week. */
export function weekdaysIn(text = ''): readonly number[] {
  const days = new Set<number>();
  let last = 0;
  for (const [, mark, character = ''] of text.matchAll(
    /([-~到至]?)[^-~到至一二三四五六日天]*([一二三四五六日天])/g,
  )) {
    const day = weekdayIndexOf(character);
    if (mark && day < last) return [];
    for (let each = mark ? last : day; each <= day; each++) days.add(each);
    last = day;
  }
  return [...days].sort((a, b) => a - b);
}

export function areConsecutive(days: readonly number[]): boolean {
  return days.length > 1 && days.every((day, index) => index === 0 || day === (days[index - 1] ?? 0) + 1);
}
