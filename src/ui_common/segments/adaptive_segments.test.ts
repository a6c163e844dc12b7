/*
 * Checks which layout wins at a given width: `layoutAt` builds the candidates with
 * `adaptiveLayouts` and lets `chooseLayout` pick one by index.
 */
import { expect, test } from 'vitest';
import { PlainTextMeasure } from '../text_measure/plain_text_measure.ts';
import { adaptiveLayouts } from './adaptive_segments.ts';
import { chooseLayout } from './steady_layout.ts';

const items = ['日', '3日', '周', '月', '年', '日程'].map(label => ({
  label,
  icon: label,
  compactIcon: label,
}));

function layoutAt(available: number, selected = 3, settings = {}) {
  // `settings` is spread last, so a test can replace `items` or `hasReplacement` as well.
  const layouts = adaptiveLayouts(
    { items, selected, fontSize: 13, isTouch: false, hasReplacement: false, ...settings },
    new PlainTextMeasure(),
  );
  return layouts[chooseLayout(layouts, available, -1)];
}

test.each([
  { available: 400, shown: '日 3日 周 月 年 日程' },
  { available: 310, shown: '日 3日 周 月 年 日程' },
  { available: 290, shown: '日 3日 周 月' },
  { available: 190, shown: '日 月' },
  { available: 110, shown: '月' },
  { available: 90, shown: '' },
])('in $available pixels "$shown" stay, the others move into the menu', ({ available, shown }) => {
  // An empty `shown` joins to '', which is how the 90 pixel row recognises the menu form.
  const found = layoutAt(available)?.shown.map(index => items[index]?.label);
  expect(found?.join(' ')).toBe(shown);
});

// Places 4, 3, 2 and 1 give way in turn, while 5 is skipped as the current choice.
test('the last choice stays in sight while it is chosen', () => {
  expect(layoutAt(190, 5)?.shown).toEqual([0, 5]);
});

// Six icons of 36 need 216 + 8 = 224 pixels: 230 holds them, 200 does not.
test('a replacement comes after the icons, and at once where one is missing', () => {
  const hasReplacement = true;
  expect(layoutAt(230, 3, { hasReplacement })?.form).toBe('icons');
  expect(layoutAt(200, 3, { hasReplacement })?.form).toBe('replacement');
  const labelsOnly = items.map(({ label }) => ({ label }));
  expect(layoutAt(100, 3, { hasReplacement, items: labelsOnly })?.form).toBe('replacement');
});
