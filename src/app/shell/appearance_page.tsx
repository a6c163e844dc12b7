/*
 * Shows the settings for theme mode and colours, and rows that lead on to the pages for sounds and
 * licences. The page keeps no state of its own: it reads the values from the app settings, and
 * each choice goes straight back through `settings.change`. The theme notifier then makes it
 * render again with the new values.
 */
import type { AppThemeMode } from '../../app_state/enumerations.ts';
import { soundReminderSettingsPageKey } from '../../app_state/main_pages.ts';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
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
import styles from './appearance_page.module.css';
import { licensesPageKey } from './licenses_page_key.ts';

const modes: readonly SegmentedButtonOption<AppThemeMode>[] = [
  { value: 'system', label: '跟随系统' },
  { value: 'light', label: '浅色' },
  { value: 'dark', label: '深色' },
];

export function AppearancePage() {
  const settings = useService(appSettingsKey);
  const pages = useService(pageOpenerKey);
  // The values below are read directly from `settings`, so without this the marked mode and colour
  // would not follow a change.
  useNotifier(settings.themeRevision);
  // Each preset has one accent for light and one for dark. The swatches show the one for the
  // brightness now in use.
  const { brightness } = usePalette();
  // Choosing a mode or a colour also sets `imageThemeKey` to `none`, so a picture theme does not
  // outlast either choice.
  return (
    <div className={styles.page}>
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
      <SettingsGroup>
        <SettingsRow title="声音与提醒" onClick={() => pages.open(soundReminderSettingsPageKey)} />
        <SettingsRow title="开源许可" onClick={() => pages.open(licensesPageKey)} />
      </SettingsGroup>
    </div>
  );
}
