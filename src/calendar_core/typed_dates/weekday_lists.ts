import { weekdayIndexOf } from './numerals.ts';

export const week = '(?:周|星期|礼拜)';
export const weekdayCharacter = '[一二三四五六日天]';
/** Finds 一起 where it means "with somebody". 周一起床 and 周一起每天 are on Monday. */
export const together = '一起(?![床飞草诉每])';
export const beginsWithWeekday = new RegExp(`^${week}`);
/** Finds 下 where it means "next": in 订下周六的餐厅, but neither in 看一下周三的安排 nor in 线下周六活动. */
export const later = '(?<![一线楼乡地台山底私当手剩余])下+';
export const next = `(?<next>${later}|[本这])个?`;
export const and = String.raw`\s*[、,，和及与]\s*`;
export const range = String.raw`\s*(?:[-~]|到|至)+\s*`;
/**
 * Holds before what may follow the words about a date: a word that the dictionary knows (█), or who does what. So 8点后打车
 * is after eight, but 8点后海见 is not.
 */
export const beforeDeed =
  '(?=[^一-龥]|$|[每去来到回吃喝看买卖打接送和跟与给陪带做交取把还付写订约寄办洗睡聊开要有别再能不在玩练学听唱搬出发等找拿修换拍问请帮叫煮倒喂遛浇追刷抢领退查签见走跑的我你他全小老])';
/** Finds words for "before" and "within" behind a day or a time: 周五前, 3点以前, 今天内, but not 前两天 or 前海. */
export const before = `(?:[之以][前内]|内${beforeDeed}|前(?!期(?![末中])|[\\d一二三四五六七八九十两几半后海门滩厅院桥湖置胸牙挡夕]))`;
const joint = String.raw`(?:${and}|${range}|\s*[/&+]\s*)`;

const oneMore = `(?!一大?早(?!上))(?:[一二三四五六]|(?<!${week}[一二三四五])日)`;
/** Keeps a number from being a weekday of a list: those of 三点, 二宝 and 一诺 are no days. */
const otherNumber = '(?![点:十刻分号月年个次趟遍里宝叔婶伯姑姨舅嫂爷姐妹哥弟诺鸣凡帆院])';

/**
 * Finds the weekdays behind 周: 一三五, 一、周三, 一到周五. A later number may belong to what follows, as in 周二三点, 周一二十人 or 周一三里屯,
 * but hardly after 每周一.
 */
export const weekdayList =
  `(?<days>${weekdayCharacter}(?!次|趟|遍)(?:${joint}${oneMore}${otherNumber}|(?:${oneMore}){2,}${otherNumber}` +
  `|${oneMore}(?:(?<=每${week}..)${otherNumber}|(?=[早晚夜每整两]|[上中下]午|${beforeDeed}))` +
  String.raw`|(?:${joint}|\s*)每?${week}${weekdayCharacter})*)`;

/** Finds a weekday of a month: 第二个周六, 最后一个周五. */
export const weekdayOfMonth = `的?(?:第(?<nth>[一二三四五1-5])|最后一)个?${week}(?<day>${weekdayCharacter})`;

/**
 * The weekdays of such a list, from 1 Monday to 7 Sunday. Empty where a later number belongs to what follows: 周六一日游.
 */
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
