/*
 * Checks how dates are read from the names of special days, and which titles count as a birthday
 * or an anniversary. Both tables use the same fixed moment, 2 January 2027, so that relative words
 * and two-figure years have one right answer.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { pickedDateLabel } from './special_date_captions.ts';
import type { SpecialDayKind } from './special_day_kind.ts';
import { pickedDateIn, recogniseSpecialDate, specialDayMeant } from './typed_special_date.ts';

// Columns: kind, typed text, expected date, and the words taken as the date; two empty strings
// mean that nothing was recognised. With 2027 as the current year, 88 becomes 1988 because 2088
// would lie ahead, while 08 stays 2008.
test.each<[SpecialDayKind, string, string, string]>([
  ['birthday', '老婆生日1988年5月20日', '1988年5月20日', '1988年5月20日'],
  ['birthday', '女儿2019-6-1', '2019年6月1日', '2019-6-1'],
  ['birthday', '老公88年5月20日', '1988年5月20日', '88年5月20日'],
  ['birthday', '儿子08年2月29日', '2008年2月29日', '08年2月29日'],
  ['birthday', '妈妈生日3月8日', '3月8日', '3月8日'],
  ['birthday', '婆婆生日农历八月十五', '农历八月十五', '农历八月十五'],
  ['birthday', '爸爸生日 农历1958年三月初八', '农历1958年 三月初八', '农历1958年三月初八'],
  ['birthday', '爸爸1958年农历三月初八', '农历1958年 三月初八', '1958年农历三月初八'],
  ['birthday', '岳父1955年8月15日（农历）', '农历1955年 八月十五', '1955年8月15日（农历）'],
  ['birthday', '外婆腊月三十', '农历腊月三十', '腊月三十'],
  ['birthday', '爷爷1945年腊月二十三', '农历1945年 腊月廿三', '1945年腊月二十三'],
  ['birthday', '每年3月8日妈妈生日', '3月8日', '每年3月8日'],
  ['birthday', '今天女儿生日', '1月2日', '今天'],
  ['birthday', '妈妈3.8', '3月8日', '3.8'],
  ['anniversary', '结婚纪念日 5月15日', '5月15日', '5月15日'],
  ['anniversary', '恋爱纪念日2020.2.14', '2020年2月14日', '2020.2.14'],
  ['anniversary', '今天领证', '2027年1月2日', '今天'],
  ['anniversary', '去年10月1日结婚', '2026年10月1日', '去年10月1日'],
  ['anniversary', '结婚10年纪念日', '', ''],
  ['birthday', '妈妈晚上8点', '', ''],
  ['birthday', '周五生', '', ''],
])('as %s, %s is on %s', (kind, text, label, words) => {
  const { result, spans } = recogniseSpecialDate(kind, text, DateTime.wall(2027, 1, 2, 19));
  const date = pickedDateIn({ ...result, recurrence: null });
  const lit = spans.map(({ start, end }) => text.slice(start, end));
  expect([date ? pickedDateLabel(date) : '', lit.join()]).toEqual([label, words]);
});

// The null rows fail for different reasons: text follows 生日, 过 stands before it, or a time of day
// is named.
test.each([
  ['老婆生日1988年5月20日', 'birthday'],
  ['农历八月十五婆婆生日', 'birthday'],
  ['爸爸的生日是农历1958年三月初八', 'birthday'],
  ['结婚纪念日 5月15日', 'anniversary'],
  ['小王生日10/3', 'birthday'],
  ['订妈妈的生日蛋糕', null],
  ['明天给妈妈过生日', null],
  ['明天晚上6点妈妈生日', null],
])('%s is meant as %s', (text, kind) => {
  expect(specialDayMeant(text, DateTime.wall(2027, 1, 2, 19))).toBe(kind);
});
