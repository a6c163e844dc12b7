/*
 * Checks the figures drawn from recorded periods, the texts that show them and the summary of
 * daily feelings. The periods are built so that the unusual ones lie at the end, where the limit
 * of twelve entries cannot hide them. Long gaps get a test of their own, because they drop out of
 * the lengths and also break the comparison of the last two cycles.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { CycleDayRecord } from './cycle_day_record.ts';
import { CyclePeriod } from './cycle_period.ts';
import {
  averageDays,
  cycleStatistics,
  formatAverageDays,
  formatCyclePeriodDates,
  latestCycleChange,
} from './cycle_statistics.ts';
import { summarizeFeelings } from './feelings_summary.ts';

test('the last twelve cycles and periods count, however unusual', () => {
  // The last start comes 60 days late, so the last cycle has 28 + 60 = 88 days, just within the 90
  // that still count as a cycle.
  const start = (number: number) => DateTime.wall(2024, 1, 1).addDays(number * 28 + (number === 14 ? 60 : 0));
  const periods = Array.from({ length: 15 }, (_, number) => {
    // The last period is open and has no length. The one before lasts 2 days and the others 5, so
    // the mean of the last twelve is (11 * 5 + 2) / 12 = 4.75, shown as 4.8.
    const end = number === 14 ? null : start(number).addDays(number === 13 ? 1 : 4);
    return new CyclePeriod({ start: start(number), end });
  });
  const statistics = cycleStatistics(periods.reverse());
  const { cycleLengths, periodLengths } = statistics;
  expect([cycleLengths.length, cycleLengths.at(-1)?.days]).toEqual([12, 88]);
  expect([periodLengths.length, periodLengths.at(-1)?.days]).toEqual([12, 2]);
  expect(latestCycleChange(statistics)).toBe(60);
  expect([averageDays(periodLengths), 85 / 3, 28, null].map(formatAverageDays)).toEqual([
    ...['4.8 天', '28.3 天', '28 天', '—'],
  ]);
});

test('a pregnancy is no cycle', () => {
  // The cycles are 28, 30, 300 and 30 days, and the 300 are dropped. The two last entries left are
  // then 330 days apart instead of 30, so no change is given.
  const starts = [0, 28, 58, 358, 388].map(days => DateTime.wall(2024, 1, 1).addDays(days));
  const statistics = cycleStatistics(starts.map(start => new CyclePeriod({ start })));
  expect(statistics.cycleLengths.map(({ days }) => days)).toEqual([28, 30, 30]);
  expect(latestCycleChange(statistics)).toBeNull();
});

test('a period names a year only where there are two', () => {
  const start = DateTime.wall(2024, 12, 28);
  const ends = [start.addDays(3), start.addDays(6), null];
  expect(ends.map(end => formatCyclePeriodDates(new CyclePeriod({ start, end })))).toEqual([
    '2024年12月28日 — 12月31日',
    '2024年12月28日 — 2025年1月3日',
    '2024年12月28日 — 进行中',
  ]);
});

test('the feelings of the last 90 days are counted by what was filled in', () => {
  const today = DateTime.wall(2025, 3, 31);
  const dayBefore = (days: number, flowLevel: number, symptoms: readonly string[] = [], notes = '') =>
    new CycleDayRecord({ date: today.addDays(-days) }).withFeelings({
      ...{ flowLevel, painLevel: 0, symptoms, notes },
    });
  // The records 90 days back and of tomorrow stay out, while the one 89 days back counts. The
  // record of today has no feelings filled in and does not count either, which leaves three.
  const summary = summarizeFeelings(
    [
      ...[dayBefore(90, 3, ['sleep']), dayBefore(-1, 3), dayBefore(89, 3, ['mood', 'headache'])],
      ...[dayBefore(5, 1, ['mood']), dayBefore(4, 3, ['cramps'], '早睡')],
      new CycleDayRecord({ date: today }).withMenstruating(true),
    ],
    today,
  );
  expect(summary).toMatchObject({ daysWithRecords: 3, daysWithNotes: 1 });
  expect([...summary.flowLevelDays]).toEqual([
    [1, 1],
    [3, 2],
  ]);
  expect([...summary.symptomDays.keys()]).toEqual(['mood', 'cramps', 'headache']);
});
