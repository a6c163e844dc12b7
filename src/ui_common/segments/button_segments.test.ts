/*
 * Checks the two steps that size a button group: measuring what it wants, then fitting that to the
 * line. The expected numbers hang together, as both steps add 2 pixels of track on each side.
 */
import { expect, test } from 'vitest';
import { PlainTextMeasure } from '../text_measure/plain_text_measure.ts';
import { type ButtonSegments, fitButtonSegments, measureButtonSegments } from './button_segments.ts';

const text = new PlainTextMeasure();
const details = [
  { label: '详情', icon: 'list' },
  { label: '图表统计', icon: 'chart' },
];
/**
 * No natural width exceeds infinity, so these rows keep their labels.
 */
const all = Number.POSITIVE_INFINITY;

// The labels want 65 + 91 + 4 = 160 pixels, so 159 is the first whole width that drops them.
test.each<[string, Partial<ButtonSegments>, number, number[]]>([
  ['as wide as their content', {}, all, [65, 91]],
  ['all as wide as the widest', { equalWidths: true }, all, [91, 91]],
  ['only icons where the labels do not fit', { iconOnlyFallback: true, minSegmentWidth: 36 }, 159, [36, 36]],
  ['labels where they just fit', { iconOnlyFallback: true, minSegmentWidth: 36 }, 160, [65, 91]],
  ['labels where one has no icon', { iconOnlyFallback: true, options: [{ label: '详情' }] }, 10, [46]],
  ['with a sign after the label', { options: [{ label: '详情', trailingIcon: 'more' }] }, all, [57]],
])('segments are %s', (_, settings, available, widths) => {
  const measured = measureButtonSegments({ options: details, ...settings }, text, available);
  expect(measured.widths).toEqual(widths);
  // Works only while no labelled row expects a first width of 36.
  expect(measured.labelsShown).toBe(widths[0] !== 36);
});

// At 174 the inner width is 170. An equal share of 85 is too little for 91, so each segment gets
// (170 - 156) / 2 = 7 more.
test.each([
  { case: 'an equal share of a wide line', available: 304, expand: true, widths: [150, 150], labelScale: 1 },
  { case: 'more to a label that needs it', available: 174, expand: true, widths: [72, 98], labelScale: 1 },
  { case: 'no more than they want', available: 304, expand: false, widths: [65, 91], labelScale: 1 },
  { case: 'smaller letters when cramped', available: 124, expand: true, widths: [51, 69], labelScale: 0.91 },
])('segments get $case', ({ available, expand, widths, labelScale }) => {
  const group = { options: details, expand };
  const fitted = fitButtonSegments(group, measureButtonSegments(group, text, available), text, available);
  expect(fitted.widths.map(width => Math.round(width))).toEqual(widths);
  expect(fitted.labelScale).toBeCloseTo(labelScale, 2);
});
