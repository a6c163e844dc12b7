import { weekdayIndexOf } from './numerals.ts';

export const week = '(?:周|星期|礼拜)';
export const weekdayCharacter = '[一二三四五六日天]';
export const and = String.raw`\s*[、,，和及与]\s*`;
export const range = String.raw`\s*(?:[-~]|到|至)+\s*`;
/** 周五前, 3点以前 */
export const before = '(?:[之以]?前(?!门))';
const joint = String.raw`(?:${and}|${range}|\s*[/&+]\s*)`;

/**
 * 一三五, 一、周三, 一到周五 after 周. A later number may belong to what follows, as in 周二三点 or 周一二十人.
 */
export const weekdayList =
  `(?<days>${weekdayCharacter}(?!次|趟|遍)` +
  `(?:${joint}?(?!一大?早(?!上))(?:[一二三四五六]|(?<!${week}[一二三四五])日)(?![点:十刻分号月年个次趟遍姨舅叔婶姑伯哥姐爷嫂手级楼班大战环局院]|中(?!午))` +
  String.raw`|(?:${joint}|\s*)每?${week}${weekdayCharacter})*)`;

/** 第二个周六, 最后一个周五 of a month */
export const weekdayOfMonth = `的?(?:第(?<nth>[一二三四五1-5])|最后一)个?${week}(?<day>${weekdayCharacter})`;

/** 1 Monday to 7 Sunday, in their order. Empty where a later number belongs to what follows: 周六一日游. */
export function weekdaysIn(text = ''): readonly number[] {
  const days = new Set<number>();
  let last = 0;
  for (const [, between = '', character = ''] of text.matchAll(
    /([^一二三四五六日天]*)([一二三四五六日天])/g,
  )) {
    const day = weekdayIndexOf(character);
    if (between === '' && day <= last) return [];
    const isRange = /[-~到至]/.test(between);
    for (let each = isRange ? (last % 7) + 1 : day; each !== day; each = (each % 7) + 1) days.add(each);
    days.add(day);
    last = day;
  }
  return [...days];
}

export function areConsecutive(days: readonly number[]): boolean {
  return (
    days.length > 1 && days.every((day, index) => index === 0 || day === ((days[index - 1] ?? 0) % 7) + 1)
  );
}
