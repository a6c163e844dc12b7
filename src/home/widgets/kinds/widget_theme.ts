/*
 * Holds the colours of the widget themes and turns a theme into what a view needs. A caller first
 * settles light or dark with isWidgetThemeDark and then passes that answer to widgetPalette or
 * widgetAppPalette, which take it as given. The first yields the bare colours, the second spreads
 * them over a full app palette.
 */
import type { WidgetTheme } from '../../../app_state/enumerations.ts';
import { blend, type Color } from '../../../ui_common/look/color.ts';
import { type AppPalette, darkPaletteOf, lightPaletteOf } from '../../../ui_common/look/palette.ts';

interface WidgetPalette {
  readonly background: Color;
  readonly text: Color;
  readonly muted: Color;
}

interface ThemeLook {
  readonly label: string;
  /** Whether the theme is dark. Null when it follows the device. */
  readonly isDark: boolean | null;
  readonly light: WidgetPalette;
  readonly dark: WidgetPalette;
}

const accent: Color = 0xff2b98f0;
const paper = paletteOf(0xfffafafa, 0xff1a1a1a, 0xff888888);
const slate = paletteOf(0xff212837, 0xffeeeeee, 0xffaaaaaa);

/**
 * Themes with a fixed look still need both palettes, since widgetPalette goes by its argument
 * alone: frost with dark false gives paper, although isWidgetThemeDark calls frost dark.
 */
const themeLooks: Readonly<Record<WidgetTheme, ThemeLook>> = {
  system: { label: '跟随系统', isDark: null, light: paper, dark: slate },
  light: { label: '纯白', isDark: false, light: paper, dark: paper },
  dark: { label: '深色', isDark: true, light: slate, dark: slate },
  frost: { label: '磨砂透明', isDark: true, light: paper, dark: slate },
  nightBlue: {
    ...{ label: '星夜蓝', isDark: true, light: slate },
    dark: paletteOf(0xff0d1540, 0xffd4dcfa, 0xff7e8cc0),
  },
  mint: {
    ...{ label: '薄荷绿', isDark: false, light: paletteOf(0xffdff5e6, 0xff0f2a1b, 0xff5a8a6c) },
    dark: paletteOf(0xff122d1c, 0xffd0eedb, 0xff82b896),
  },
};

function paletteOf(background: Color, text: Color, muted: Color): WidgetPalette {
  return { background, text, muted };
}

export function widgetThemeLabel(theme: WidgetTheme): string {
  return themeLooks[theme].label;
}

export function isWidgetThemeDark(theme: WidgetTheme, systemDark: boolean): boolean {
  // Only null falls through to the device. With || the false of light and mint would do so too,
  // and they would turn dark on a dark device.
  return themeLooks[theme].isDark ?? systemDark;
}

export function widgetPalette(theme: WidgetTheme, dark: boolean): WidgetPalette {
  return dark ? themeLooks[theme].dark : themeLooks[theme].light;
}

/** The app's palette in the colours of a widget's theme, for controls that take their colours from there. */
export function widgetAppPalette(theme: WidgetTheme, dark: boolean): AppPalette {
  const { background, text, muted } = widgetPalette(theme, dark);
  const tint = blend(background, text, 0.05);
  const own = {
    surface: background,
    surfaceAlt: tint,
    tintedSurface: tint,
    onSurface: text,
    mutedText: muted,
  };
  const lines = { border: blend(background, text, 0.2), divider: blend(background, text, 0.12) };
  const base = dark
    ? darkPaletteOf(background, accent, accent, accent, background, tint)
    : lightPaletteOf(background, accent, accent, accent);
  // Later spreads win: the theme's own surfaces, texts and lines replace those of the base, which
  // keeps supplying the rest, such as what is derived from the accent.
  return { ...base, ...own, ...lines };
}
