/*
 * Pins the colours that the palettes compute for the presets, as style sheet text, and the
 * fallback for unknown keys.
 */
import { expect, test } from 'vitest';
import { cssColor } from './color.ts';
import { colorPresets, selectedDarkPalette, selectedLightPalette } from './color_presets.ts';

test.each([
  // key, light: onAccent, tintedSurface; dark: onAccent, onAccentContainer, surfaceAlt
  ['default', '#ffffff', '#ebedf1', '#ffffff', '#c1c2f9', '#353840'],
  ['vermilion', '#ffffff', '#fbe5e5', '#1a1b1e', '#fcc6c6', '#351f1f'],
  ['rose', '#ffffff', '#fbe4e9', '#1a1b1e', '#fdc6ce', '#35232a'],
  ['coral', '#ffffff', '#fcebe2', '#1a1b1e', '#fdd3b1', '#35261c'],
  ['amber', '#ffffff', '#faefe1', '#1a1b1e', '#fde5a7', '#362b1e'],
  ['sandalwood', '#ffffff', '#f6eae1', '#1a1b1e', '#feedb8', '#352a1c'],
  ['sage', '#ffffff', '#e3f4e9', '#1a1b1e', '#b7f2cc', '#25362a'],
  ['teal', '#ffffff', '#e2f2f1', '#1a1b1e', '#abeee5', '#263736'],
  ['sky_blue', '#1a1b1e', '#e2f4fc', '#1a1b1e', '#afe5fc', '#293444'],
  ['indigo', '#ffffff', '#eae9fc', '#ffffff', '#cdd1fc', '#262541'],
  ['purple', '#ffffff', '#efe7fd', '#1a1b1e', '#dcd1fd', '#2e2541'],
  ['gray', '#ffffff', '#e9ebed', '#1a1b1e', '#d4dae3', '#2e3136'],
])('the computed colours of %s', (key, ...expected) => {
  const light = selectedLightPalette(key);
  const dark = selectedDarkPalette(key);
  // Has to keep the order of the table: two values of the light palette, then three of the dark
  // one.
  const computed = [
    light.onAccent,
    light.tintedSurface,
    dark.onAccent,
    dark.onAccentContainer,
    dark.surfaceAlt,
  ];
  // Six digits also prove full opacity, since `cssColor` would add a fourth pair otherwise.
  expect(computed.map(cssColor)).toEqual(expected);
  // Only the default light palette is built from six colours; the others are given four and share
  // this `surfaceAlt`.
  expect(cssColor(light.surfaceAlt)).toBe(key === 'default' ? '#ffffff' : '#fafbfc');
  for (const role of ['onAccentContainer', 'onSecondary', 'onSecondaryContainer'] as const) {
    expect(cssColor(light[role])).toBe('#1a1b1e');
  }
});

// Keys are compared exactly, so a capital letter makes one unknown. `toBe` asks for the very same
// object, not for an equal one.
test('an unknown key gives the first preset', () => {
  expect(selectedLightPalette('Vermilion')).toBe(colorPresets[0]?.light);
  expect(selectedDarkPalette('')).toBe(colorPresets[0]?.dark);
});
