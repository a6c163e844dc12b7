/*
 * Builds complete palettes from a few chosen colours: the rest are fixed per scheme or derived
 * from the ones given.
 */
import { blend, type Color, contrastOn, mixTowardWhite, white } from './color.ts';

/** The colour roles of one colour scheme. Views take them from the style variables of `look_variables.ts`. */
export interface AppPalette {
  /**
   * The one field that is not a colour; `lookVariables` and the panel colours branch on it.
   */
  readonly brightness: 'light' | 'dark';
  readonly accent: Color;
  readonly onAccent: Color;
  readonly accentContainer: Color;
  readonly onAccentContainer: Color;
  readonly secondary: Color;
  readonly onSecondary: Color;
  readonly secondaryContainer: Color;
  readonly onSecondaryContainer: Color;
  readonly error: Color;
  readonly onError: Color;
  readonly surface: Color;
  /**
   * Also the colour toward which cards and faint texts are blended to gain contrast.
   */
  readonly onSurface: Color;
  readonly tintedSurface: Color;
  /** Cards that lie on a surface. */
  readonly surfaceAlt: Color;
  readonly mutedText: Color;
  readonly border: Color;
  readonly divider: Color;
  /** The page behind the surfaces. */
  readonly background: Color;
}

/**
 * The parameters share one type, so swapped colours compile. The default tint is derived from
 * `accent`, which must come before it. The default card is white moved 14 percent toward a grey,
 * about #fafbfc.
 */
export function lightPaletteOf(
  background: Color,
  accent: Color,
  accentContainer: Color,
  secondary: Color,
  surfaceAlt = blend(white, 0xffdee2e8, 0.14),
  tintedSurface = mixTowardWhite(accent, 0.88),
): AppPalette {
  return {
    brightness: 'light',
    accent,
    onAccent: contrastOn(accent),
    accentContainer,
    onAccentContainer: contrastOn(accentContainer),
    secondary,
    onSecondary: contrastOn(secondary),
    secondaryContainer: secondary,
    onSecondaryContainer: contrastOn(secondary),
    error: 0xffef4444,
    onError: white,
    surface: white,
    onSurface: 0xff1f2937,
    tintedSurface,
    surfaceAlt,
    mutedText: 0xff6b7280,
    border: 0xffd1d5db,
    divider: 0xffe5e7eb,
    background,
  };
}

export function darkPaletteOf(
  background: Color,
  accent: Color,
  accentContainer: Color,
  secondary: Color,
  surface: Color,
  tintedSurface: Color,
): AppPalette {
  // Also used on `secondary`, without a contrast check, so callers must pass a dark colour there.
  const text = 0xffe5e7eb;
  return {
    brightness: 'dark',
    accent,
    onAccent: contrastOn(accent),
    accentContainer,
    onAccentContainer: mixTowardWhite(accent, 0.6),
    secondary,
    onSecondary: text,
    secondaryContainer: secondary,
    onSecondaryContainer: text,
    error: 0xfff87171,
    onError: 0xff18181b,
    surface,
    onSurface: text,
    tintedSurface,
    surfaceAlt: mixTowardWhite(surface, 0.08),
    mutedText: 0xff9ca3af,
    border: 0xff374151,
    divider: 0xff4b5563,
    background,
  };
}
