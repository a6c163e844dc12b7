/*
 * Rows of recorded starts go in, and the status, the expected day and its window come out as one
 * short text to compare. Days are plain numbers counted from one fixed first day, so a row can be
 * checked by hand. The table runs through all statuses but the paused one; the other tests cover a
 * period without an end, records that contradict each other and the switched-off forecast.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { estimateCycle } from './cycle_estimate.ts';
import { CyclePeriod } from './cycle_period.ts';
import { CycleSettings } from './cycle_settings.ts';

const first = DateTime.wall(2025, 1, 1);
const settings = new CycleSettings({ cycleLength: 30 });

/** Periods of five days that begin so many days after the first of January. The last may be in progress. */
function periodsAt(starts: readonly number[], isInProgress = false): readonly CyclePeriod[] {
  return starts.map((start, index) => {
    const end = isInProgress && index === starts.length - 1 ? null : first.addDays(start + 4);
    return new CyclePeriod({ start: first.addDays(start), end });
  });
}

// Each row gives the starts, today and the result. For 0, 25 and 57 the cycles are 25 and 32 days;
// their median 28.5 becomes 29, and 57 + 29 is 86. The difference of 7 makes a window of 4 days,
// hence 82-90.
test.each([
  ['nothing is recorded', [], 0, 'empty'],
  ['one period goes by the settings', [0], 10, 'preliminary 30 27-33'],
  ['two give only one cycle', [0, 28], 40, 'preliminary 58 55-61'],
  ['regular cycles', [0, 28, 56, 86], 90, 'estimated 114 112-116'],
  ['less regular ones', [0, 25, 57], 60, 'estimated 86 82-90'],
  ['of two in the middle the mean, rounded up', [0, 27, 55], 60, 'estimated 83 81-85'],
  ['they differ too much', [0, 26, 67], 70, 'variable'],
  ['a cycle is too short', [0, 28, 42, 70], 72, 'incomplete'],
  ['only what follows a long gap counts', [0, 28, 140, 168, 196], 200, 'estimated 224 222-226'],
  ['nothing does yet', [0, 28, 56, 170], 175, 'preliminary 200 197-203'],
  ['two weeks late', [0, 28, 56], 98, 'estimated 84 82-86'],
  ['later still', [0, 28, 56], 99, 'overdue'],
] as const)('%s', (_, starts, today, expected) => {
  // Handed over newest first, so rows with several starts pass only if the estimate sorts for
  // itself.
  const { status, nextStart, earliestStart, latestStart } = estimateCycle(
    [...periodsAt(starts)].reverse(),
    settings,
    first.addDays(today),
  );
  const [next, from, to] = [nextStart, earliestStart, latestStart].map(day => day?.daysSince(first));
  expect(next === undefined ? status : `${status} ${next} ${from}-${to}`).toBe(expected);
});

test('a period in progress ends as the others did, until that day comes', () => {
  const periods = periodsAt([0, 28, 56], true);
  const endOn = (today: number) => {
    const { currentStart, projectedEnd } = estimateCycle(periods, settings, first.addDays(today));
    return currentStart && projectedEnd?.daysSince(currentStart);
  };
  expect([56, 59, 60].map(endOn)).toEqual([4, 4, null]);
  // Still in progress, the last period would go on into the next one.
  expect(estimateCycle(periods, settings, first.addDays(84)).status).toBe('incomplete');
});

test('nothing is foreseen while that is switched off, or from records that contradict each other', () => {
  const forgotten = [...periodsAt([0], true), ...periodsAt([28])];
  expect(estimateCycle(forgotten, settings, first.addDays(30)).status).toBe('incomplete');
  // Pausing is decided before the records are compared, so the same contradicting periods now give
  // another status.
  const paused = settings.copyWith({ predictionPaused: true });
  expect(estimateCycle(forgotten, paused, first.addDays(30)).status).toBe('paused');
});
