import CheckRounded from '@mui/icons-material/CheckRounded';
import ToggleButton from '@mui/material/ToggleButton';
import ToggleButtonGroup from '@mui/material/ToggleButtonGroup';
import Typography from '@mui/material/Typography';
import { useId, useSyncExternalStore } from 'react';
import type { AppThemeMode } from '../../app_state/enumerations.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { usePalette } from '../../ui_common/look/app_theme_provider.tsx';
import { cssColor } from '../../ui_common/look/color.ts';
import { colorPresets } from '../../ui_common/look/color_presets.ts';
import type { AppPalette } from '../../ui_common/look/palette.ts';
import { useService } from '../../ui_common/state/services_context.tsx';
import styles from './appearance_page.module.css';

const modes: readonly { readonly mode: AppThemeMode; readonly label: string }[] = [
  { mode: 'system', label: '跟随系统' },
  { mode: 'light', label: '浅色' },
  { mode: 'dark', label: '深色' },
];

export function AppearancePage() {
  const settings = useService(appSettingsKey);
  useSyncExternalStore(
    changed => settings.themeRevision.listen(changed),
    () => settings.themeRevision.value,
  );
  const { brightness } = usePalette();
  const modeId = useId();
  const colorId = useId();
  return (
    <div className={styles.page}>
      <section>
        <Typography id={modeId} variant="subtitle2" component="h2">
          主题模式
        </Typography>
        <ToggleButtonGroup
          exclusive
          value={settings.themeMode}
          aria-labelledby={modeId}
          onChange={(_, themeMode: AppThemeMode | null) => {
            if (themeMode) settings.change({ themeMode, imageThemeKey: 'none' });
          }}
        >
          {modes.map(({ mode, label }) => (
            <ToggleButton key={mode} value={mode}>
              {label}
            </ToggleButton>
          ))}
        </ToggleButtonGroup>
      </section>
      <div role="radiogroup" aria-labelledby={colorId}>
        <Typography id={colorId} variant="subtitle2" component="h2">
          配色
        </Typography>
        <div className={styles.presets}>
          {colorPresets.map(preset => (
            <label key={preset.key} className={styles.preset}>
              <input
                type="radio"
                name={colorId}
                checked={preset.key === settings.colorPresetKey}
                onChange={() => settings.change({ colorPresetKey: preset.key, imageThemeKey: 'none' })}
              />
              <span className={styles.swatch} style={colorsOf(preset[brightness])}>
                <CheckRounded />
              </span>
              {preset.label}
            </label>
          ))}
        </div>
      </div>
    </div>
  );
}

function colorsOf({ accent, onAccent }: AppPalette) {
  return { background: cssColor(accent), color: cssColor(onAccent) };
}
