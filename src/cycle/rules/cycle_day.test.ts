/*
 * Follows one set of records, a closed period in May and an open one since the first of June,
 * through the marks of the month, the words for a day and the question about a forgotten end.
 * dataOn builds the records for a chosen today, so a test moves time by passing another day. The
 * last test stands apart and checks the line with weekday, lunar date and holiday.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { LunarDate } from '../../calendar_core/lunar/lunar_date.ts';
import type { CycleData } from './cycle_data.ts';
import { cycleDayOf, describeCycleDay } from './cycle_day.ts';
import { CycleDayRecord } from './cycle_day_record.ts';
import { estimateCycle } from './cycle_estimate.ts';
import { CyclePeriod } from './cycle_period.ts';
import { CycleSettings } from './cycle_settings.ts';
import { cycleDateContext, cycleDayStatus } from './day_texts.ts';
import { openEndQuestion } from './open_end.ts';

/**
 * Days outside the month run over: june(0) is 31 May and june(40) is 10 July.
 */
const june = (day: number) => DateTime.wall(2025, 6, day);

/** Records with a period in progress since the first of June, after one in May. */
function dataOn(today: DateTime, dayRecords: readonly CycleDayRecord[] = []): CycleData {
  const periods = [
    new CyclePeriod({ start: june(1) }),
    new CyclePeriod({ start: DateTime.wall(2025, 5, 4), end: DateTime.wall(2025, 5, 8) }),
  ];
  const currentSettings = new CycleSettings();
  return {
    ...{ periods, dayRecords, currentSettings, today },
    estimate: estimateCycle(periods, currentSettings, today),
    dayRecordOn: day => dayRecords.find(({ date }) => date.isSameDay(day)) ?? null,
  };
}

test('the month shows what was, what is expected, and when ovulation may be', () => {
  const marks = Array.from({ length: 40 }, (_, day) => cycleDayOf(june(day + 1), dataOn(june(3))).mark);
  // Keeps a day where the mark differs from the day before. marks[-1] is undefined, so the first
  // day is kept too.
  const spans = marks.flatMap((mark, day) => (mark === marks[day - 1] ? [] : `${day + 1} ${mark}`));
  // The starts on 4 May and 1 June are 28 days apart, and another 28 days lead to 29 June. Five
  // days, as in May, reach from 1 to 5 June and from 29 June to 3 July.
  expect(spans).toEqual([
    ...['1 period', '4 predictedPeriod', '6 none', '10 fertile', '15 ovulation', '16 fertile', '17 none'],
    ...['29 predictedPeriod', '34 none'],
  ]);
  // After a flight westwards, the period begins tomorrow.
  expect(cycleDayOf(june(1), dataOn(june(0))).mark).toBe('period');
});

test('a day is described for who cannot see its marks', () => {
  const feelings = { flowLevel: 3, painLevel: 0, symptoms: ['headache', 'sleep'], notes: '早睡' };
  const felt = new CycleDayRecord({ date: june(1) }).withFeelings(feelings);
  const data = dataOn(june(3), [felt, new CycleDayRecord({ date: june(29) }).withMenstruating(false)]);
  const describe = (day: number) => describeCycleDay(cycleDayOf(june(day), data));
  // The pain level of 0 is left out, and the notes are named but not quoted.
  expect(describe(1)).toBe('2025-06-01，已记录经期，经期开始，经量：中等、头痛、睡眠变化、备注');
  expect(describe(3)).toBe('2025-06-03，已记录经期，今天');
  expect(describe(29)).toBe('2025-06-29，预计经期，预计开始窗口，已记录没来月经');
  expect([3, 4].map(day => cycleDayStatus(june(day), data))).toEqual([
    ...['经期第 3 天 · 预计6月5日结束', '未来日期，暂时不能记录'],
  ]);
});

test('an end that was forgotten is asked for a week after it was expected', () => {
  const lateFlow = new CycleDayRecord({ date: june(8), flow: 1 });
  const endAskedFor = (today: DateTime, ...days: readonly CycleDayRecord[]) =>
    openEndQuestion(dataOn(today, days))?.proposedEnd.day;
  // The end is expected on 5 June, so the question comes on 12 June, 7 days later.
  expect([june(11), june(12)].map(today => endAskedFor(today))).toEqual([undefined, 5]);
  // Flow noted on 8 June moves both: that day is proposed as the end, and the question waits until
  // 15 June.
  expect([june(14), june(15)].map(today => endAskedFor(today, lateFlow))).toEqual([undefined, 8]);
  // The next period has begun.
  expect(endAskedFor(june(29), new CycleDayRecord({ date: june(29), flow: 3 }), lateFlow)).toBe(8);
});

// 国庆 gets a 节 added, while 妈妈的节 already ends in one. For 2150 no lunar part is expected.
test.each([
  ['周三 · 农历八月初十 · 国庆节', DateTime.wall(2025, 10, 1), '国庆'],
  ['周六 · 农历五月廿六 · 夏至 · 妈妈的节', DateTime.wall(2025, 6, 21), '妈妈的节'],
  ['周四 · 元旦节', DateTime.wall(2150, 1, 1), ''],
])('%s', (expected, date, holiday) => {
  const lunarDate = LunarDate.fromSolar(date);
  const solarTerm = lunarDate?.solarTermName ?? '';
  expect(cycleDateContext({ date, lunarDate, solarTerm, holiday })).toBe(expected);
});
