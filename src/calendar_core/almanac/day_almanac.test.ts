/*
 * Compares the almanac of known days with fixed texts, the daily star with dates around its
 * turning points, and the merging of activities with small lists. One test walks through all of
 * 2026 and checks rules that hold whatever the day, rather than exact texts.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { mergeYiJi } from './day_activities.ts';
import { DayAlmanac } from './day_almanac.ts';
import { dayNineStar } from './day_signs.ts';

function almanacOf(year: number, month: number, day: number): DayAlmanac {
  const almanac = DayAlmanac.forDate(DateTime.wall(year, month, day));
  if (!almanac) throw new RangeError();
  return almanac;
}

test('tells all signs of a day', () => {
  // A 甲子 day in the month of 子, a Monday.
  const almanac = almanacOf(2024, 1, 1);
  expect([almanac.lunarText, almanac.ganzhiText, almanac.seasonText]).toEqual([
    '冬月二十',
    '癸卯年 甲子月 甲子日 [属兔]',
    '纳音 海中金 · 冬至 三候',
  ]);
  expect(almanac.details).toMatchObject({
    god: '金匮',
    chong: '(戊午)马 煞南',
    star: '毕月乌',
    starLuck: '吉',
    officer: '建日',
    fetus: '占门碓 外东南',
    wealth: '东北',
    yin: '东北',
    yang: '西南',
    nineStar: '一白 水星',
    void: '甲子 空 戌亥',
    sixYao: '赤口',
    pengzu: '甲不开仓财物耗散 子不问卜自惹祸殃',
  });
  expect(almanac.hours).toHaveLength(12);
  // The 子 hour in front is taken from the end of the day's pillars, hence 丙子 before 乙丑.
  expect(almanac.hours.slice(0, 2).map(({ ganzhi, luck }) => `${ganzhi}${luck}`)).toEqual([
    '丙子凶',
    '乙丑吉',
  ]);
});

// The 甲子 days nearest the solstices are 1 January, 29 June and 26 December 2024. The star rises to
// 8 on 28 June (179 days on, 179 % 9 = 8) and starts to fall from 8 the next day, so 8 comes
// twice. In the same way 0 ends the fall on 31 December 2023 and begins the rise a day later.
test.each([
  [2023, 12, 31, 0],
  [2024, 1, 1, 0],
  [2024, 2, 10, 4],
  [2024, 6, 28, 8],
  [2024, 6, 29, 8],
  [2024, 12, 26, 0],
  [2024, 12, 31, 5],
])('the nine stars turn at the solstices: %i-%i-%i', (year, month, day, star) => {
  expect(dayNineStar(almanacOf(year, month, day).lunar)).toBe(star);
});

test('every day says what it suits and forbids, and gods that are in print', () => {
  // As published for this day.
  expect(almanacOf(2026, 1, 1).details.goodGods).toBe('四相 王日');
  for (let day = DateTime.wall(2026); day.year < 2027; day = day.addDays(1)) {
    const { yi, ji, details } = almanacOf(day.year, day.month, day.day);
    expect([yi.length, ji.length, details.goodGods.length].every(length => length > 0)).toBe(true);
    expect([...yi, ...ji].every(name => name !== '')).toBe(true);
    // 馀事勿取 may stand on both sides, because `mergeYiJi` adds it to `ji` when `yi` holds an
    // activity under that limit.
    if (!yi.includes('诸事不宜'))
      expect(yi.filter(name => ji.includes(name) && !['无', '馀事勿取'].includes(name))).toEqual([]);
  }
});

test.each<[string[], string[], string[], string[]]>([
  [['诸事不宜'], ['嫁娶', '出行'], ['诸事不宜'], ['嫁娶', '出行']],
  [['祭祀', '馀事勿取'], ['嫁娶'], ['祭祀', '馀事勿取'], ['嫁娶', '馀事勿取']],
  [['祭祀', '嫁娶'], ['嫁娶'], ['祭祀'], ['嫁娶']],
  [['无'], ['无'], ['无'], ['无']],
])('suits %j, forbids %j', (suits, forbids, yi, ji) => {
  expect(mergeYiJi(suits, forbids)).toEqual({ yi, ji });
});
