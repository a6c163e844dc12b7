import type { WidgetTheme } from '../../app_state/enumerations.ts';
import type { AppSettings } from '../../app_state/settings/app_settings.ts';

/** What shines through belongs to the theme 磨砂透明; the others cover all. */
export function chooseWidgetTheme(settings: AppSettings, theme: WidgetTheme): void {
  const opacity = theme === 'frost' ? 0.75 : 1;
  settings.change({ widgetAppearance: { ...settings.widgetAppearance, theme, opacity } });
}
