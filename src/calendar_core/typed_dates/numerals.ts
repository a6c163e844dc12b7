/** Finds a number of up to two digits; a part of a pattern. */
export const numeral = '[零〇一二两三四五六七八九十]{1,3}';
export const number = String.raw`(?:\d{1,2}|${numeral})`;

/** Units of several characters, which the dictionary knows as words. */
export const longUnit = '公里|公斤|声道|包邮|个人(?!汇报|述职|总结|赛|展)';

/**
 * Units in which things are counted. Longer words that begin with one are known to the dictionary (人事); those that are
 * not are left out here.
 */
export const unit =
  `(?:${longUnit}|[人位名件桌杯勺斤吨元块米倍折度页层级节寸楼期季台套本升床%℃]|轮(?!渡)|个(?!税|半|人|小时|月|星期|礼拜|周)|组(?![会建])|集(?![合训])|份(?!月)` +
  '|张(?!.{0,2}(?:医生|老师|经理|主任|[总工姐哥叔]))|家(?=[店公门餐银供企单酒医商]))';

/** The value of 一 to 九十九, also of 两 and 零五. Null for anything else. */
export function chineseNumeralValue(text: string): number | null {
  const match = /^[零〇]?([一二两三四五六七八九]?)(十?)([一二三四五六七八九]?)$/.exec(text);
  if (!match || text === '') return null;
  const [, first = '', ten, last = ''] = match;
  if (ten) return (digitValue(first) || 1) * 10 + digitValue(last);
  return first && last ? null : digitValue(first || last);
}

export function parseNumberOrNumeral(text: string): number | null {
  return /^\d+$/.test(text) ? Number(text) : chineseNumeralValue(text);
}

/** The year that is meant by 2028, 28 or 明; without a word it is this year. */
export function yearOf(text = '今', thisYear: number): number {
  const relative = '前去今明后'.indexOf(text);
  if (relative >= 0) return thisYear + relative - 2;
  return text.length === 2 ? 2000 + Number(text) : Number(text) || thisYear;
}

/** The weekday that a character names, from 1 Monday to 7 Sunday. */
export function weekdayIndexOf(character: string): number {
  return character === '天' ? 7 : '一二三四五六日'.indexOf(character) + 1;
}

function digitValue(character: string): number {
  return character === '两' ? 2 : Math.max('零一二三四五六七八九'.indexOf(character), 0);
}
