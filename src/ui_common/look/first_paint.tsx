import type { AppThemeMode } from '../../app_state/enumerations.ts';
import { theme } from './theme.tsx';

/**
 * Keeps what lies behind the page, and the typeface, for `assets/public/first_moment.js`, so that the next window does
 * not flash white before the settings are read. A cookie, since the port of the address may be another one then.
 */
export function rememberFirstPaint(themeMode: AppThemeMode, background: string): void {
  const scheme = themeMode === 'system' ? 'light dark' : themeMode;
  const style = `color-scheme: ${scheme}; background: ${background}; font-family: ${theme.typography.fontFamily}`;
  const inAYear = performance.timeOrigin + 365 * 86_400_000;
  void cookieStore.set({ name: 'firstPaint', value: encodeURIComponent(style), expires: inAYear });
}
