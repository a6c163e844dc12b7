/*
 * Checks the finished style variables, not the palettes they come from, for every preset and the
 * cycle theme in both schemes.
 */
import { expect, test } from 'vitest';
import { cycleTheme } from '../../cycle/page/look/cycle_theme.ts';
import { contrastRatio } from './color.ts';
import { colorPresets } from './color_presets.ts';
import { lookVariables } from './look_variables.ts';

const surfaces = ['background', 'surface', 'card', 'overlay', 'panel-side', 'panel-page'];

/**
 * Maps each text colour to the backgrounds it must be readable on; a pair left out is not checked.
 */
const readableOn: Record<string, string[]> = {
  text: [...surfaces, 'tint', 'panel-card'],
  muted: [...surfaces, 'tint', 'panel-card'],
  'accent-text': surfaces,
  error: surfaces,
  warning: surfaces,
  success: surfaces,
  'field-focus-text': ['surface'],
  'on-accent-fill': ['accent-fill', 'accent-fill-hover'],
  'on-accent-soft': ['accent-soft'],
  'on-error': ['error'],
  'on-inverse': ['inverse'],
  'inverse-accent': ['inverse'],
};

test.each([...colorPresets, { key: 'cycle', ...cycleTheme }])(
  'all texts of $key can be read, light and dark',
  ({ light, dark }) => {
    for (const palette of [light, dark]) {
      const variables = lookVariables(palette);
      // Turns `#1f2937` back into 0xff1f2937, which holds for opaque colours of six digits.
      const color = (name: string) => Number.parseInt(`ff${variables[`--cv-${name}`]?.slice(1)}`, 16);
      // Collects the failing pairs, so one run names them all. The negated comparison also counts
      // NaN as a failure.
      const faint = Object.entries(readableOn).flatMap(([text, backgrounds]) =>
        backgrounds
          .filter(background => !(contrastRatio(color(text), color(background)) >= 4.5))
          .map(background => `${palette.brightness}: ${text} on ${background}`),
      );
      expect(faint).toEqual([]);
    }
  },
);
