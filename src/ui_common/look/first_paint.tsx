import type { AppThemeMode } from '../../app_state/enumerations.ts';
import { type Color, cssColor } from './color.ts';
import { theme } from './theme.tsx';

/**
 * Keeps the page colours and the typeface for `assets/public/first_moment.js`, so that the next window does not flash
 * white before the settings are read. A cookie, since the port of the address may be another one then.
 */
export function rememberFirstPaint(themeMode: AppThemeMode, light: Color, dark: Color): void {
  const scheme = themeMode === 'system' ? 'light dark' : themeMode;
  const background = `light-dark(${cssColor(light)}, ${cssColor(dark)})`;
  const style = `color-scheme: ${scheme}; background: ${background}; font-family: ${theme.typography.fontFamily}`;
  const inAYear = performance.timeOrigin + 365 * 86_400_000;
  void cookieStore.set({ name: 'firstPaint', value: encodeURIComponent(style), expires: inAYear });
}
