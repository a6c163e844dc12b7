/*
 * Checks `barColours` against the presets by turning its CSS colours back into numbers. Soft bars
 * are tested for contrast, strong ones for exact values.
 */
import { expect, test } from 'vitest';
import { type Color, contrastRatio, layOver } from '../../ui_common/look/color.ts';
import { colorPresets } from '../../ui_common/look/color_presets.ts';
import { barColours } from './bar_colours.ts';

const yellow = 0xffffff00;
const darkRed = 0xff8b0000;
const itemColors = [yellow, darkRed, 0xff2196f3, 0xff000000, 0xffffffff, 0xff9e9e9e];

/**
 * Moves the opacity from the end to the front: `#9e9e9e3d` becomes 0x3d9e9e9e. Six digits alone
 * count as opaque.
 */
function colorOfCss(text: string | null): Color {
  const [, digits = '', opacity = 'ff'] = /^#(.{6})(..)?$/.exec(text ?? '') ?? [];
  return Number(`0x${opacity}${digits}`);
}

test('titles on soft bars can be read, whatever colours the user has chosen', () => {
  for (const palette of colorPresets.flatMap(({ light, dark }) => [light, dark])) {
    for (const emphasised of [true, false]) {
      for (const color of itemColors) {
        const { fill, content } = barColours(color, { mode: 'soft', palette, filled: true, emphasised });
        // Fill and text may both be translucent, so each is laid over what is behind it before
        // contrast is measured.
        const ground = layOver(colorOfCss(fill), palette.surface);
        expect(contrastRatio(layOver(colorOfCss(content), ground), ground)).toBeGreaterThan(4.4);
      }
    }
  }
});

test('what is in a grey calendar does not look switched off', () => {
  // Only light palettes: on dark ones the text is a translucent white for any colour.
  for (const { light: palette } of colorPresets) {
    const { content } = barColours(0xff9e9e9e, { mode: 'soft', palette, filled: true, emphasised: true });
    expect(colorOfCss(content)).toBe(palette.onSurface);
  }
});

test('strong bars have the colour itself; items without one are grey', () => {
  const palette = colorPresets[0]?.light;
  if (!palette) throw new Error('no preset');
  const solid = { mode: 'solid', palette, filled: true, emphasised: true } as const;
  expect(barColours(yellow, solid)).toMatchObject({ fill: '#ffff00', content: '#1a1b1e' });
  expect(barColours(darkRed, solid)).toMatchObject({ fill: '#8b0000', content: '#ffffff' });
  // The second has red in it but an opacity of 0, which counts as no colour. The tint ends in 3d
  // because 0.24 of 255 is about 61.
  for (const color of [null, 0x00ff0000]) {
    expect(barColours(color, solid)).toMatchObject({ fill: null, tint: '#9e9e9e3d', content: '#1f2937' });
  }
});
