import type { AppThemeMode } from '../../app_state/enumerations.ts';
import { type Color, cssColor } from './color.ts';

/**
 * Keeps the page colours for `assets/public/first_moment.js`, so that the next window does not flash white before
 * the settings are read. A cookie, since the port of the address may be another one then.
 */
export function rememberFirstPaint(themeMode: AppThemeMode, light: Color, dark: Color): void {
  const scheme = themeMode === 'system' ? 'light dark' : themeMode;
  const style = `color-scheme: ${scheme}; background: light-dark(${cssColor(light)}, ${cssColor(dark)})`;
  const inAYear = performance.timeOrigin + 365 * 86_400_000;
  void cookieStore.set({ name: 'firstPaint', value: encodeURIComponent(style), expires: inAYear });
}
