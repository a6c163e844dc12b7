/*
 * Checks how chart data from outside is read, and how axes, labels and numbers are worked out from
 * it.
 */
import { expect, test } from 'vitest';
import {
  barRange,
  chartPoints,
  formatChartNumber,
  labelledPlaces,
  lineRange,
  tableCells,
  writtenValue,
} from './chart_data.ts';

test('what comes from outside is read as far as it says something', () => {
  const series = [
    { label: 2024, value: '12.5' },
    { label: 'x' },
    { label: 'y', value: 'viel' },
    3,
    { value: 2 },
  ];
  // A missing value becomes empty text and is dropped, since Number('') would make it 0.
  expect(chartPoints({ series })).toEqual([
    { label: '2024', value: 12.5 },
    { label: '', value: 2 },
  ]);
  expect(chartPoints({ series: 'x' })).toEqual([]);
  expect(tableCells({ columns: ['a', 'b'], rows: [[1], 'x', [1, null, 3]] }).body).toEqual([
    ['1', ''],
    ['1', 'null'],
  ]);
  expect(writtenValue({ type: 'x', series: [{ a: 1 }] })).toBe('{type: x, series: [{a: 1}]}');
});

test('axes begin at 0, with room above the highest', () => {
  // For 5, 7 and 6 the room above is 0.2 * 7 = 1.4, and for 0.5 it is the least of 1.
  expect([[5, 7, 6], [-2, 3], [0.5]].map(lineRange)).toEqual([
    { min: 0, max: 8.4 },
    { min: -2, max: 4 },
    { min: 0, max: 1.5 },
  ]);
  expect(barRange([-3, -1])).toEqual({ min: 0, max: 1 });
  // 13 / 6 rounds up to a step of 3.
  expect(labelledPlaces(13, 6)).toEqual([0, 3, 6, 9, 12]);
  expect([1234.4, 150, 2.5, 3].map(formatChartNumber)).toEqual(['1234', '150.0', '2.50', '3']);
});
