/*
 * Builds the settings page for colours, mode, day shape, event colours, font sizes and weight.
 * What it shows as chosen comes from the settings; the one state of its own is which kind of theme
 * is open. Choices of mode and colour go through the functions of appearance_choices, which also
 * end an image theme, while the sliders call settings.change directly. A size slider works in
 * steps, which are turned into a size when it moves and found again from the stored size when it
 * is shown.
 */
import BrightnessAutoOutlined from '@mui/icons-material/BrightnessAutoOutlined';
import DarkModeOutlined from '@mui/icons-material/DarkModeOutlined';
import ImageOutlined from '@mui/icons-material/ImageOutlined';
import LightModeOutlined from '@mui/icons-material/LightModeOutlined';
import PaletteOutlined from '@mui/icons-material/PaletteOutlined';
import Typography from '@mui/material/Typography';
import { type ReactNode, useContext, useId, useState } from 'react';
import type { AppThemeMode } from '../../app_state/enumerations.ts';
import { colorPresetOf } from '../../ui_common/look/color_presets.ts';
import { SettingsGroup } from '../../ui_common/rows/settings_group.tsx';
import {
  SegmentedButtonGroup,
  type SegmentedButtonOption,
} from '../../ui_common/segments/segmented_button_group.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { SegmentsRow, useSettings } from '../panes/setting_rows.tsx';
import { chooseColorPreset, chooseThemeMode, nearestOptionIndex } from './appearance_choices.ts';
import styles from './appearance_settings_section.module.css';
import { ChoiceTiles } from './choice_tiles.tsx';
import { CurrentThemeCard } from './current_theme_card.tsx';
import { StepSlider } from './step_slider.tsx';
import { ColorPresetTiles, ImageThemeTiles } from './theme_tiles.tsx';

const kinds = [
  { key: 'color', title: '纯色主题', subtitle: '配色与明暗模式', Icon: PaletteOutlined },
  { key: 'image', title: '图片主题', subtitle: '背景图片与配套配色', Icon: ImageOutlined },
] as const;

/**
 * Null is in the type for the time when an image theme is active: it equals none of these values,
 * and onChange passes over it.
 */
const modes: readonly SegmentedButtonOption<AppThemeMode | null>[] = [
  { value: 'system', label: '跟随系统', icon: BrightnessAutoOutlined },
  { value: 'light', label: '浅色', icon: LightModeOutlined },
  { value: 'dark', label: '深色', icon: DarkModeOutlined },
];

/**
 * Both size sliders use these labels by step. StepSlider takes its last step from the number of
 * labels, so a sixth label would allow a step without a size, and the fallback of 16 or 11 would
 * be stored.
 */
const sizeLabels = ['较小', '小', '默认', '大', '较大'];
/**
 * Has to stay in rising order with five entries, because nearestOptionIndex answers 2 for a value
 * that is no number and takes that as the middle. A stored 13 is shown on step 0, as 12 and 14 are
 * equally near, and remains 13 until the slider is moved.
 */
const daySizes = [12, 14, 16, 18, 20];
const lunarSizes = [9, 10, 11, 12, 13];

/** 外观设置 */
export function AppearanceSettingsSection() {
  const services = useContext(ServicesContext);
  const settings = useSettings();
  const { imageThemeKey } = settings;
  // An image theme writes its colour and mode into the settings too, yet both are passed on as
  // null while it is active. If the colour tile it uses were checked, a click on it would bring no
  // change event, and the user could not leave the theme by that tile.
  const hasImage = imageThemeKey !== 'none';
  // hasImage counts for the first render alone. Opening the other kind afterwards changes no
  // setting: an image theme stays active until a colour or mode is chosen.
  const [kind, setKind] = useState<(typeof kinds)[number]['key']>(hasImage ? 'image' : 'color');
  // CurrentThemeCard gets the settings and not kind, so it goes on showing the theme in use while
  // the other kind is open. The weight slider needs no table, as its setting is the step itself.
  return (
    <>
      <CurrentThemeCard settings={settings} />
      <Part title="主题类型">
        <ChoiceTiles
          label="主题类型"
          className={styles.kinds}
          value={kind}
          tiles={kinds.map(({ key, title, subtitle, Icon }) => ({
            key,
            content: (
              <span className={styles.kind}>
                <Icon />
                <span>
                  <strong>{title}</strong>
                  <small>{subtitle}</small>
                </span>
              </span>
            ),
          }))}
          onChange={setKind}
        />
      </Part>
      {kind === 'image' ? (
        <Part title="图片主题">
          <ImageThemeTiles value={imageThemeKey} />
        </Part>
      ) : (
        <>
          <Part title="显示模式">
            <SegmentedButtonGroup
              label="显示模式"
              expand
              height={38}
              value={hasImage ? null : settings.themeMode}
              options={modes}
              onChange={mode => mode && chooseThemeMode(services, mode)}
            />
          </Part>
          <Part title="颜色主题">
            <ColorPresetTiles
              value={hasImage ? null : colorPresetOf(settings.colorPresetKey).key}
              onChange={key => chooseColorPreset(services, key)}
            />
          </Part>
        </>
      )}
      <SettingsGroup>
        <SegmentsRow
          setting="daySelectionShape"
          title="日期选中形状"
          subtitle="月历、周视图和桌面日历小组件共用"
          options={[
            { value: 'circle', label: '圆形' },
            { value: 'roundedRect', label: '矩形' },
          ]}
        />
        <SegmentsRow
          setting="calendarEventColorMode"
          title="日程块配色"
          subtitle="柔色使用浅底色，实色使用日历分类原色背景"
          options={[
            { value: 'soft', label: '柔色' },
            { value: 'solid', label: '实色' },
          ]}
        />
      </SettingsGroup>
      <SettingsGroup>
        <StepSlider
          title="日期字号"
          labels={sizeLabels}
          step={nearestOptionIndex(daySizes, settings.dayFontSize)}
          samples={[{ fontSize: 11 }, { fontSize: 18 }]}
          onChange={step => settings.change({ dayFontSize: daySizes[step] ?? 16 })}
        />
        <StepSlider
          title="农历字号"
          labels={sizeLabels}
          step={nearestOptionIndex(lunarSizes, settings.lunarFontSize)}
          samples={[{ fontSize: 10 }, { fontSize: 16 }]}
          onChange={step => settings.change({ lunarFontSize: lunarSizes[step] ?? 11 })}
        />
        <StepSlider
          title="日历字体粗细"
          labels={['较细', '细', '默认', '粗', '较粗']}
          step={settings.calendarFontWeightIndex}
          samples={[
            { fontSize: 15, fontWeight: 300 },
            { fontSize: 15, fontWeight: 700 },
          ]}
          onChange={calendarFontWeightIndex => settings.change({ calendarFontWeightIndex })}
        />
      </SettingsGroup>
    </>
  );
}

/** A part of the page whose choices are told by their looks. They lie on the page itself, not in a card. */
function Part({ title, children }: { readonly title: string; readonly children: ReactNode }) {
  // Several parts are on the page at once, so each needs an id of its own to be named by its own
  // heading.
  const titleId = useId();
  return (
    <section aria-labelledby={titleId} className={styles.part}>
      <Typography id={titleId} variant="subtitle2" component="h2" className={styles.heading}>
        {title}
      </Typography>
      {children}
    </section>
  );
}
