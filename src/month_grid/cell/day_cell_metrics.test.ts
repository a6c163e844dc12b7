/*
 * Checks the sizes worked out for a day's texts, at their lower limits and above them.
 */
import { expect, test } from 'vitest';
import { PlainTextMeasure } from '../../ui_common/text_measure/plain_text_measure.ts';
import { dayCellMetrics } from './day_cell_metrics.ts';

test.each([
  [12, 9, 1, [20, 12, 14, 44]],
  [20, 13, 1, [25, 20, 15, 50]],
  [16, 11, 2, [40, 32, 25, 75]],
])('numbers of %i and labels of %i, texts %i times as large', (dayFontSize, lunarFontSize, scale, sizes) => {
  const metrics = dayCellMetrics(
    { dayFontSize, lunarFontSize, calendarFontWeightIndex: 4 },
    new PlainTextMeasure(scale),
  );
  // Relies on the order of fields in the returned object. The first row's height is 20 + 14 + 10 =
  // 44.
  expect(Object.values(metrics)).toEqual(sizes);
});
