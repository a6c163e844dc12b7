import { hsvOf, hsvToColor } from '../../ui_common/colors/hsv.ts';
import { type Color, cssColor, layOver, opaque, withOpacity } from '../../ui_common/look/color.ts';
import { shadeUntilContrast } from '../../ui_common/look/contrast.ts';
import type { CourseExportTheme } from './export_options.ts';

/** The colours of each theme, in the order of `themeVariables`. */
const themes: Readonly<Record<CourseExportTheme, string>> = {
  blue: '#ffffff #fbfcfe #f7f8fa #fbfcfe #f2f3f5 #d9dee6 #182234 #697588 #377fea',
  green: '#f3f8f5 #f5faf7 #e7f3ec #f5faf7 #ebf0ed #c9ddd1 #193a2c #5c7569 #289768',
  warm: '#fff8f1 #fff9f3 #ffefde #fff9f3 #f2eeea #e6d5c4 #442b1d #826d5e #e4782e',
  violet: '#f8f5fc #faf8fd #f0e9f9 #faf8fd #f0edf3 #dccfe9 #342247 #766586 #8352bc',
  coral: '#fff5f4 #fff9f8 #ffe9e5 #fff9f8 #f2edec #e8cfca #492522 #866965 #e06456',
  indigo: '#f4f6fc #f7f8fc #e8ecf8 #f7f8fc #eeeff4 #ccd3e6 #202c52 #657090 #4a5fc1',
  cyan: '#f1fafb #f5fbfc #dff4f6 #f5fbfc #eaf1f2 #c5e0e4 #173b43 #5c7980 #13a7b8',
  rose: '#fff4f8 #fff8fa #fde5ee #fff8fa #f3ecef #e9ccd7 #4a2332 #876777 #d64f7b',
};

export function themeVariables(theme: CourseExportTheme) {
  const colors = themes[theme].split(' ');
  const [page, surface = '', header, periods, outOfTerm, line, text, muted = '', accent = ''] = colors;
  // The darkest ground that has small texts on it.
  const ground = layOver(withOpacity(colorOf(accent), 0.12), colorOf(surface));
  const readable = (color: string) => cssColor(shadeUntilContrast(colorOf(color), ground));
  return {
    '--page': page,
    '--surface': surface,
    '--header': header,
    '--periods': periods,
    '--out-of-term': outOfTerm,
    '--line': line,
    '--text': text,
    '--muted': readable(muted),
    '--accent': accent,
    '--accent-text': readable(accent),
  };
}

export function themeAccent(theme: CourseExportTheme): Color {
  return colorOf(themes[theme].slice(-7));
}

function colorOf(digits: string): Color {
  return opaque(Number.parseInt(digits.slice(1), 16));
}

/** The darkest ground that a theme and a layout give to lessons. */
const groundOfLesson = { opacity: 0.22, surface: 0xfff5faf7 };

/** The colour of a course, so that small text in it can be read on a ground tinted with it. */
export function lessonTextColor(color: Color): Color {
  const { hue, saturation, value } = hsvOf(color);
  const lightness = (value * (1 - saturation / 200)) / 100;
  const purity = (value / 100 - lightness) / Math.min(lightness, 1 - lightness);
  const darkness = clamp(lightness, 0.22, 0.43);
  // A grey has no hue, and would turn red.
  const liveliness = saturation === 0 ? 0 : clamp(purity, 0.42, 0.82);
  const text = hsvToColor({
    hue,
    saturation: (200 * liveliness) / (1 + liveliness),
    value: 100 * darkness * (1 + liveliness),
  });
  return shadeUntilContrast(
    text,
    layOver(withOpacity(color, groundOfLesson.opacity), groundOfLesson.surface),
  );
}

function clamp(value: number, least: number, most: number): number {
  return Math.min(most, Math.max(least, value));
}
