/*
 * Checks the measures, texts and colours of the poster without drawing it. Sizes are compared with
 * worked numbers, titles and week texts with exact strings, and colours by the contrast between
 * text and ground.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { materialColorsAndBlack } from '../../ui_common/colors/palettes.ts';
import { contrastRatio, layOver, withOpacity } from '../../ui_common/look/color.ts';
import { defaultPeriods, Timetable } from '../data/timetable.ts';
import { defaultPosterOptions, type PosterOptions } from './export_options.ts';
import { lessonTextColor, themeVariables } from './poster_colors.ts';
import { posterHeight, posterRowHeight, posterTitle, posterWeekText } from './poster_layout.ts';

/**
 * Serves the title test alone, which replaces the name.
 */
const term = new Timetable({ uuid: 'term', termStart: DateTime.wall(2026, 9, 7) });

// Eight rows of 62 and the fixed 262 make 758, less than the A4 proportion of 1180 wide, 834.35,
// so the rows stretch to 71.54. Twelve rows need 1006 and keep their 62. Compact rows stop at 62 ×
// 0.82 = 50.84 though the sheet stays as high.
test.each<[number, Partial<PosterOptions>, number, number]>([
  [8, {}, 834.35, 71.54],
  [12, {}, 1006, 62],
  [10, { fontSize: 'large' }, 942, 68],
  [10, { orientation: 'portrait' }, 1187.99, 92.6],
  [10, { orientation: 'portrait', layout: 'compact' }, 1187.99, 50.84],
])('with %i periods and %j a poster is %d high, and a row %d', (count, options, height, rowHeight) => {
  // The layout reads just the number of periods, so one period repeated will do.
  const periods = Array.from({ length: count }, () => defaultPeriods[0] ?? expect.fail());
  const all = { ...defaultPosterOptions, ...options };
  expect(posterHeight({ periods }, all)).toBeCloseTo(height, 1);
  expect(posterRowHeight({ periods }, all)).toBeCloseTo(rowHeight, 1);
});

// Spaces at the ends go first, then an ending that is already there, so it never appears twice.
test.each([
  ['高一(3)班 ', '高一(3)班课程表'],
  ['秋季课程表', '秋季课程表'],
  [' ', '课程表'],
])('the poster of term %j is called %s', (name, title) => {
  expect(posterTitle(term.copyWith({ name }))).toBe(title);
});

test('the week has a second year only where it ends in another one', () => {
  expect(posterWeekText(DateTime.wall(2026, 9, 14))).toBe('2026年9月14日—9月20日');
  expect(posterWeekText(DateTime.wall(2026, 12, 28))).toBe('2026年12月28日—2027年1月3日');
});

test.each(['blue', 'green', 'warm', 'violet', 'coral', 'indigo', 'cyan', 'rose'] as const)(
  'small texts of the theme %s can be read on its head, and white ones on its accent',
  theme => {
    const { '--muted': muted, '--accent-text': accent, '--header': header = '' } = themeVariables(theme);
    // Adds the opaque alpha, since joining it with a bitwise or would give a negative number.
    const colorOf = (css: string) => 0xff000000 + Number.parseInt(css.slice(1, 7), 16);
    expect(contrastRatio(colorOf(muted), colorOf(header))).toBeGreaterThan(4.5);
    expect(contrastRatio(colorOf(accent), colorOf(header))).toBeGreaterThan(4.5);
    expect(contrastRatio(colorOf(accent), 0xffffffff)).toBeGreaterThan(4.5);
  },
);

test('small text in the colour of any course can be read on its ground, and grey stays grey', () => {
  for (const color of [...materialColorsAndBlack, 0xffffffff, 0xffb3e5fc]) {
    const ground = layOver(withOpacity(color, 0.22), 0xfffff5f4);
    expect(contrastRatio(lessonTextColor(color), ground), color.toString(16)).toBeGreaterThan(4.4);
  }
  // Masking with 255 drops the higher bits and the sign that the shift leaves. Equal red and green
  // show that the grey took on no red tint.
  const [red, green] = [lessonTextColor(0xff9e9e9e) >> 16, lessonTextColor(0xff9e9e9e) >> 8];
  expect(red & 255).toBe(green & 255);
});
