/*
 * Shows a miniature, a name, the mode and four dots of colour for the current look. Name and mode
 * come from the stored settings, the brightness from the palette in use.
 */
import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import { usePalette } from '../../ui_common/look/app_theme_provider.tsx';
import { blend, cssColor } from '../../ui_common/look/color.ts';
import { colorPresetOf } from '../../ui_common/look/color_presets.ts';
import { ImageTheme } from '../../ui_common/look/pictures/image_themes.ts';
import { AppMiniature } from './app_miniature.tsx';
import styles from './current_theme_card.module.css';

const modeTexts = { dark: '深色模式', light: '浅色模式', system: '跟随系统' };

/** Shows how the app looks now, and what that is called. */
export function CurrentThemeCard({ settings }: { readonly settings: AppSettings }) {
  // The stored mode can be "system", which picks no palette of a preset. The brightness in use
  // does.
  const { brightness } = usePalette();
  // Where no theme is found under the key, the card shows the label of the colour preset instead.
  const theme = ImageTheme.byKey(settings.imageThemeKey);
  const preset = colorPresetOf(settings.colorPresetKey);
  const palette = preset[brightness];
  const { surface, accent, accentContainer } = palette;
  // Each colour is also the key of its dot, so the four have to differ.
  const dots = [accentContainer, blend(surface, accent, 0.3), blend(surface, accent, 0.6), accent];
  return (
    <section aria-label="当前主题" className={styles.card}>
      <AppMiniature palette={palette} theme={theme} className={styles.miniature} />
      <div className={styles.texts}>
        <strong className={styles.name}>{theme?.name ?? preset.label}</strong>
        <span className={styles.mode}>{modeTexts[settings.themeMode]}</span>
        <span className={styles.dots}>
          {dots.map(color => (
            <span key={color} style={{ background: cssColor(color) }} />
          ))}
        </span>
      </div>
    </section>
  );
}
