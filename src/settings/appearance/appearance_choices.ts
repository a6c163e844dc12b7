import type { AppThemeMode } from '../../app_state/enumerations.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { usageEventsKey } from '../../app_state/usage_events.ts';
import type { ImageTheme } from '../../ui_common/look/pictures/image_themes.ts';

/** Chooses a colour. That ends an image theme, which brings colours of its own. */
export function chooseColorPreset(services: Services, colorPresetKey: string): void {
  services.get(appSettingsKey).change({ colorPresetKey, imageThemeKey: 'none' });
}

/** Chooses light or dark. That ends an image theme, which is made for one of them. */
export function chooseThemeMode(services: Services, themeMode: AppThemeMode): void {
  services.get(appSettingsKey).change({ themeMode, imageThemeKey: 'none' });
  services.get(usageEventsKey).record('change_theme', { mode: themeMode });
}

export function chooseImageTheme(services: Services, theme: ImageTheme): void {
  const { key: imageThemeKey, colorPresetKey, brightness: themeMode } = theme;
  services.get(appSettingsKey).change({ imageThemeKey, colorPresetKey, themeMode });
  services.get(usageEventsKey).record('change_theme', { mode: 'image', theme: imageThemeKey });
}

/** Index of the option nearest to a value, the first of several. For what is no number, the middle one of five. */
export function nearestOptionIndex(options: readonly number[], value: number): number {
  const distances = options.map(option => Math.abs(option - value));
  const nearest = distances.indexOf(Math.min(...distances));
  return nearest < 0 ? 2 : nearest;
}
