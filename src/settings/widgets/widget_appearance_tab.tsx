/*
 * Builds the settings tab for what desktop widgets share. Values come from `useSettings`. Some
 * rows take only the name of a setting, while the theme picker and the switch for adjacent months
 * go through the local `change`, which writes the nested `widgetAppearance` object as a whole. The
 * picker keeps no choice of its own: it draws the stored theme and reports a new one upwards.
 */
import EventNoteOutlined from '@mui/icons-material/EventNoteOutlined';
import useMediaQuery from '@mui/material/useMediaQuery';
import { WidgetTheme } from '../../app_state/enumerations.ts';
import type { WidgetAppearance } from '../../app_state/settings/widget_appearance.ts';
import { isWidgetThemeDark, widgetPalette, widgetThemeLabel } from '../../home/widgets/kinds/widget_theme.ts';
import { cssColor } from '../../ui_common/look/color.ts';
import { SettingsGroup } from '../../ui_common/rows/settings_group.tsx';
import { SettingsSwitchRow } from '../../ui_common/rows/settings_switch_row.tsx';
import { ChoiceTiles, ChosenMark } from '../appearance/choice_tiles.tsx';
import { ChoiceRow, SwitchRow, useSettings } from '../panes/setting_rows.tsx';
import styles from './widget_appearance_tab.module.css';

/** The themes to choose from. Nothing shines through the window of a widget, so 磨砂透明 would look as 深色 does. */
const themes = WidgetTheme.values.filter(theme => theme !== 'frost');
/**
 * `place` counts from 0, so 1 is added: the options run from 1 天 to 30 天.
 */
const upcomingDays = Array.from({ length: 30 }, (_, place) => ({
  value: place + 1,
  label: `${place + 1} 天`,
}));

/** 外观与设置: what all widgets have in common. */
export function WidgetAppearanceTab() {
  const settings = useSettings();
  const { widgetAppearance: appearance } = settings;
  // The present values are spread first, because the nested object is handed over whole: `{ theme
  // }` alone would lack `showOtherMonth`. The new values come last and so win.
  const change = (values: Partial<WidgetAppearance>) =>
    settings.change({ widgetAppearance: { ...appearance, ...values } });
  return (
    <div className={styles.tab}>
      <SettingsGroup title="主题与背景" note="主题应用于所有桌面小组件">
        <WidgetThemePicker value={appearance.theme} onChange={theme => change({ theme })} />
      </SettingsGroup>
      <SettingsGroup title="日历与日程">
        <ChoiceRow setting="upcomingWidgetDays" title="近期事件显示天数" options={upcomingDays} />
        <SwitchRow
          setting="widgetHideEndedItems"
          title="隐藏已结束的安排"
          subtitle="仅中小号组件，全天事项保留"
        />
        <SettingsSwitchRow
          title="显示相邻月份日期"
          value={settings.widgetsShowOtherMonth}
          onChange={showOtherMonth => change({ showOtherMonth })}
        />
      </SettingsGroup>
      <SettingsGroup title="聚合组件">
        <SwitchRow setting="widgetShowSeconds" title="时钟显示秒" />
        <SwitchRow setting="infoWidgetShowQuickActions" title="信息组件显示快捷操作" />
      </SettingsGroup>
    </div>
  );
}

interface WidgetThemePickerProps {
  readonly value: WidgetTheme;
  readonly onChange: (theme: WidgetTheme) => void;
}

function WidgetThemePicker({ value, onChange }: WidgetThemePickerProps) {
  // The hook renders the picker again when the system turns dark or light, so the previews keep up
  // with it.
  const systemDark = useMediaQuery('(prefers-color-scheme: dark)', { noSsr: true });
  const tiles = themes.map(theme => {
    const { background, text } = widgetPalette(theme, isWidgetThemeDark(theme, systemDark));
    return {
      key: theme,
      content: (
        <span className={styles.theme}>
          <span className={styles.swatch} style={{ background: cssColor(background), color: cssColor(text) }}>
            <EventNoteOutlined />
          </span>
          {widgetThemeLabel(theme)}
          <ChosenMark />
        </span>
      ),
    };
  });
  // A stored `frost` has no tile, so the dark one is marked in its place. Only what is shown is
  // mapped: the setting itself stays `frost` here.
  return (
    <ChoiceTiles
      label="主题"
      className={styles.themes}
      value={value === 'frost' ? 'dark' : value}
      tiles={tiles}
      onChange={onChange}
    />
  );
}
