/*
 * Checks that colour names tell the palette's colours apart and also fit colours from outside it.
 */
import { expect, test } from 'vitest';
import { colorName } from './color_texts.ts';
import { materialColorsAndBlack } from './palettes.ts';

test('colours that stand side by side have different names', () => {
  // A Set drops repeated names, so two colours sharing one would make it smaller.
  expect(new Set(materialColorsAndBlack.map(colorName)).size).toBe(materialColorsAndBlack.length);
});

test.each([
  ['蓝色', 0xff3b82f6],
  ['深绿色', 0xff14532d],
  ['浅黄色', 0xfffff9c4],
  ['灰蓝色', 0xff64748b],
  ['棕色', 0xff92400e],
  ['浅灰色', 0xffe0e0e0],
  ['白色', 0xffffffff],
])('any other colour has a name too: %s', (name, color) => {
  expect(colorName(color)).toBe(name);
});
