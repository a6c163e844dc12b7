/*
 * Pins the contrast helpers to exact colours and thresholds. The tests share one white palette
 * with black text and replace single roles in it where a case needs another starting point.
 */
import { expect, test } from 'vitest';
import { black, contrastRatio, cssColor, white } from './color.ts';
import { blendUntilContrast, contrastingColor } from './contrast.ts';
import { lightPaletteOf } from './palette.ts';

/**
 * Surface and card are both white here, so `contrastingColor` starts at a ratio of 1 and has to
 * darken.
 */
const palette = {
  ...lightPaletteOf(white, 0xff1d4ed8, white, white, white),
  onSurface: black,
};

test('the contrast ratio runs from 1 to 21', () => {
  expect(contrastRatio(0xff3b82f6, 0xff3b82f6)).toBe(1);
  expect(contrastRatio(black, white)).toBeCloseTo(21);
});

// At 1.12 the blend stops at 6 percent: 255 × 0.94 rounds to 240, which is f0. No step reaches 9,
// so the 24 percent cap gives c2.
test.each([
  { ratio: 1.02, expected: '#fcfcfc' },
  { ratio: 1.04, expected: '#fafafa' },
  { ratio: 1.12, expected: '#f0f0f0' },
  { ratio: 9, expected: '#c2c2c2' },
])('a card on white with a contrast of $ratio is $expected', ({ ratio, expected }) => {
  expect(cssColor(contrastingColor(palette, ratio))).toBe(expected);
});

test('a raised surface that stands out already is taken as it is', () => {
  const raised = { ...palette, surfaceAlt: 0xffd0d0d0 };
  expect(contrastingColor(raised)).toBe(0xffd0d0d0);
  // Black at half opacity over white is a grey, from which light grey stands out.
  expect(contrastingColor(raised, 1.12, 0x80000000)).toBe(0xffd0d0d0);
});

test('a colour is drawn toward the text colour only as far as it takes to read it', () => {
  expect(blendUntilContrast(palette, palette.accent, white)).toBe(palette.accent);
  const pale = 0xffffe08a;
  const readable = blendUntilContrast(palette, pale, white);
  expect(contrastRatio(readable, white)).toBeGreaterThanOrEqual(4.8);
  expect(readable).not.toBe(black);
  // This grey text is itself too faint on white, so no step reaches 4.8 and the text colour is the
  // fallback.
  expect(blendUntilContrast({ ...palette, onSurface: 0xffbbbbbb }, pale, white)).toBe(0xffbbbbbb);
});
