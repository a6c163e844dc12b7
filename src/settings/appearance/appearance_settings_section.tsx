import type { AppThemeMode } from '../../app_state/enumerations.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { usePalette } from '../../ui_common/look/app_theme_provider.tsx';
import { colorPresets } from '../../ui_common/look/color_presets.ts';
import { ColorSwatchOptions } from '../../ui_common/rows/color_swatch_options.tsx';
import { SettingsGroup } from '../../ui_common/rows/settings_group.tsx';
import { SettingsRow } from '../../ui_common/rows/settings_row.tsx';
import {
  SegmentedButtonGroup,
  type SegmentedButtonOption,
} from '../../ui_common/segments/segmented_button_group.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import styles from './appearance_settings_section.module.css';

const modes: readonly SegmentedButtonOption<AppThemeMode>[] = [
  { value: 'system', label: '跟随系统' },
  { value: 'light', label: '浅色' },
  { value: 'dark', label: '深色' },
];

/** 外观设置 */
export function AppearanceSettingsSection() {
  const settings = useService(appSettingsKey);
  useNotifier(settings.themeRevision);
  const { brightness } = usePalette();
  return (
    <>
      <SettingsGroup>
        <SettingsRow
          title="主题模式"
          trailing={
            <SegmentedButtonGroup
              label="主题模式"
              value={settings.themeMode}
              options={modes}
              onChange={themeMode => settings.change({ themeMode, imageThemeKey: 'none' })}
            />
          }
        />
      </SettingsGroup>
      <SettingsGroup title="配色">
        <div className={styles.presets}>
          <ColorSwatchOptions
            label="配色"
            options={colorPresets.map(({ key, label, [brightness]: { accent } }) => ({
              key,
              label,
              color: accent,
            }))}
            value={settings.colorPresetKey}
            onChange={colorPresetKey => settings.change({ colorPresetKey, imageThemeKey: 'none' })}
          />
        </div>
      </SettingsGroup>
    </>
  );
}
