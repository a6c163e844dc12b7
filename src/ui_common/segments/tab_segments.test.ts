/*
 * Runs the layouts of the tabs through the choice by width, as the component does, and checks
 * which labels and widths come out.
 */
import { expect, test } from 'vitest';
import { PlainTextMeasure } from '../text_measure/plain_text_measure.ts';
import { chooseLayout } from './steady_layout.ts';
import { tabLayouts } from './tab_segments.ts';

/**
 * The label doubles as icon because only its presence counts. Without icons there would be no
 * layout but the one with all labels.
 */
const tabs = ['生日', '纪念日', '倒数日'].map(label => ({ label, icon: label }));

test.each([
  { available: 500, labels: 'all', widths: [112, 112, 112] },
  { available: 200, labels: 'none', widths: [112, 112, 112] },
  { available: 500, sizeByContent: true, labels: 'all', widths: [64, 78, 78] },
  { available: 200, sizeByContent: true, labels: 'chosen', widths: [34, 78, 34] },
  { available: 120, sizeByContent: true, labels: 'none', widths: [34, 34, 34] },
  { available: 200, isTouch: true, sizeByContent: true, labels: 'chosen', widths: [44, 78, 44] },
])('tabs in $available pixels show the labels of $labels', ({ available, labels, widths, ...settings }) => {
  const layouts = tabLayouts(
    { tabs, chosen: 1, sizeByContent: false, isTouch: false, ...settings },
    new PlainTextMeasure(),
  );
  // With -1 no layout is the present one, so none gets the tolerance.
  expect(layouts[chooseLayout(layouts, available, -1)]).toMatchObject({ labels, widths });
});
