/*
 * Draws the settings of a world clock as one panel with three views: the city list with its
 * switches, the editor of one city, and the zone picker. WorldClockSettingsState decides which is
 * shown and holds the current options; the components here read it while drawing and call its
 * methods on input. Saved changes leave through its apply method, which calls onChange, so closing
 * has nothing left to save. Back button and Escape both use its back method, which goes from
 * picker to editor to list.
 */
import ArrowBackRounded from '@mui/icons-material/ArrowBackRounded';
import CloseRounded from '@mui/icons-material/CloseRounded';
import InfoOutlined from '@mui/icons-material/InfoOutlined';
import KeyboardArrowDownRounded from '@mui/icons-material/KeyboardArrowDownRounded';
import KeyboardArrowUpRounded from '@mui/icons-material/KeyboardArrowUpRounded';
import Button from '@mui/material/Button';
import { type KeyboardEvent, useEffect, useRef } from 'react';
import { deviceKey } from '../../../app_state/device_services.ts';
import { PillBadge } from '../../../ui_common/cards/pill_badge.tsx';
import type { Presenter } from '../../../ui_common/dialogs/presenter.ts';
import { useEndOnBack } from '../../../ui_common/dialogs/use_end_on_back.tsx';
import { TimeZonePicker } from '../../../ui_common/pickers/time_zones/time_zone_picker.tsx';
import { CvAppBarActionButton } from '../../../ui_common/rows/cv_app_bar_action_button.tsx';
import { SettingsRow } from '../../../ui_common/rows/settings_row.tsx';
import { SettingsSwitchRow } from '../../../ui_common/rows/settings_switch_row.tsx';
import { DropdownField } from '../../../ui_common/segments/dropdown_field.tsx';
import { useService } from '../../../ui_common/state/services_context.tsx';
import { useViewState } from '../../../ui_common/state/use_view_state.tsx';
import { ClockCard } from '../clock_card.tsx';
import { type CardOptions, type ClockSize, clockLookOf } from '../clock_options.ts';
import { WorldCityEditor } from './world_city_editor.tsx';
import { WorldCityListSection } from './world_city_list_section.tsx';
import styles from './world_clock_settings_panel.module.css';
import { WorldClockSettingsState } from './world_clock_settings_panel.ts';

interface WorldClockSettingsPanelProps {
  /** Size of the card. Missing on a page, which always shows all cities. */
  readonly size?: ClockSize;
  /**
   * Where the panel starts. The state reads them once when it is made and then works on its own
   * copy of the settings.
   */
  readonly options: CardOptions;
  /**
   * Gets the whole options, not just the changed part, so the receiver can replace what it had.
   */
  readonly onChange: (options: CardOptions) => void;
}

/**
 * The notes repeat rules kept elsewhere: cityTimesOf cuts medium and large cards to three cities,
 * and City leaves out the dial on medium. Change them together.
 */
const sizeTexts: Readonly<Record<ClockSize, { readonly label: string; readonly note: string }>> = {
  small: { label: '小号', note: '夏令时自动调整' },
  medium: { label: '中号', note: '显示前3个城市 · 夏令时自动调整' },
  large: { label: '大号', note: '前3个城市使用模拟表盘 · 夏令时自动调整' },
};

/** Opens the settings of a world clock. Each change is handed over at once. */
export async function showWorldClockSettings(
  presenter: Presenter,
  props: WorldClockSettingsPanelProps,
): Promise<void> {
  // The sheet closes with null because it has no result: changes have already gone out through
  // onChange. Its title is hidden since the panel's header has a heading that changes with the
  // view.
  await presenter.showAdaptiveFormSheet(
    '世界时钟',
    close => <WorldClockSettingsPanel {...props} onClose={() => close(null)} />,
    { maxWidth: 440, isTitleHidden: true, growsDownwards: true },
  );
}

/**
 * Size and onClose stay with the view, while the rest, options and onChange, becomes the input of
 * the state.
 */
export function WorldClockSettingsPanel({
  size,
  onClose,
  ...input
}: WorldClockSettingsPanelProps & { readonly onClose: () => void }) {
  const panel = useViewState(WorldClockSettingsState, input);
  const { edited, isPickingZone, isPreviewShown } = panel;
  // Both can be true at once, when a zone is picked for the city in the editor.
  const isInside = isPickingZone || edited !== null;
  useEndOnBack(isInside, () => panel.back());

  // With a city in the editor the picker is titled 选择时区, without one 添加城市. The four titles differ,
  // so the effect below can use the title to notice a change of view.
  const title = isPickingZone ? (edited ? '选择时区' : '添加城市') : edited ? '编辑城市' : '世界时钟';
  const element = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the button that led here is gone, and the focus with it.
  useEffect(() => {
    // Focus that is already inside, such as in a field that took it on appearing, is left alone.
    // Otherwise the panel itself takes it, so that its key handler keeps hearing Escape.
    if (!element.current?.contains(document.activeElement)) element.current?.focus();
  }, [title]);

  function leaveByEscape(event: KeyboardEvent): void {
    // An Escape during text composition belongs to the input method and must not drop the edit. On
    // the list nothing is held back, and the key goes on to the dialog.
    if (event.key !== 'Escape' || !isInside || event.nativeEvent.isComposing) return;
    // Otherwise Escape would close the whole dialog.
    event.stopPropagation();
    panel.back();
  }

  // The picker is tested before the editor because the edited city stays set while its zone is
  // picked. In the other order, the picker could not appear for an existing city.
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: only hears what its controls leave over
    <div ref={element} tabIndex={-1} className={styles.panel} onKeyDown={leaveByEscape}>
      <header className={styles.header}>
        {isInside && (
          <CvAppBarActionButton
            icon={<ArrowBackRounded />}
            tooltip={isPickingZone && edited ? '返回城市编辑' : '返回世界时钟设置'}
            onClick={() => panel.back()}
          />
        )}
        <h2>{title}</h2>
        {!isInside && size && (
          <>
            <PillBadge text={sizeTexts[size].label} />
            <Button
              aria-label="预览世界时钟"
              aria-expanded={isPreviewShown}
              endIcon={isPreviewShown ? <KeyboardArrowUpRounded /> : <KeyboardArrowDownRounded />}
              onClick={() => panel.togglePreview()}
            >
              预览
            </Button>
          </>
        )}
        <CvAppBarActionButton
          icon={<CloseRounded />}
          tooltip="关闭组件设置"
          className={styles.close ?? ''}
          onClick={onClose}
        />
      </header>
      {isPickingZone ? (
        <div className={styles.zones}>
          <TimeZonePicker
            title={title}
            value={edited?.zone ?? ''}
            onChange={(zone, place) => panel.setZone(zone, place)}
          />
        </div>
      ) : edited ? (
        <WorldCityEditor panel={panel} city={edited} />
      ) : (
        <Settings panel={panel} size={size} />
      )}
    </div>
  );
}

interface SettingsProps {
  readonly panel: WorldClockSettingsState;
  /**
   * May be undefined but not left out, so the caller has to pass it on. Undefined stands for the
   * page, which gets neither the preview nor the choice of a city.
   */
  readonly size: ClockSize | undefined;
}

/**
 * The list view. The choice of a shown city is for small cards, as larger ones show several. The
 * preview draws the options of the state, so it follows each change at once.
 */
function Settings({ panel, size }: SettingsProps) {
  const { clock } = useService(deviceKey);
  const { settings, isPreviewShown } = panel;
  // Taken from the state, not from the props the panel was opened with. Each change spreads them,
  // so turning seconds off and then choosing a city keeps both.
  const { options } = settings;
  return (
    <>
      <SettingsSwitchRow
        title="显示秒"
        value={clockLookOf(options).showsSeconds}
        onChange={seconds => panel.apply({ ...options, seconds })}
      />
      {size === 'small' && <ShownCityRow panel={panel} />}
      {isPreviewShown && size && (
        <div className={`${styles.preview} ${size === 'large' ? styles.large : ''}`}>
          <ClockCard kind="worldClock" size={size} time={clock.now} options={options} isLive />
        </div>
      )}
      <WorldCityListSection
        settings={settings}
        onChange={changed => panel.apply(changed)}
        onEdit={index => panel.edit(index)}
        onAdd={() => panel.pickZone()}
      />
      <p className={styles.note}>
        <InfoOutlined />
        {size ? sizeTexts[size].note : '夏令时自动调整'}
      </p>
    </>
  );
}

/** The choice of the city for a card that has room for one. */
function ShownCityRow({ panel }: { readonly panel: WorldClockSettingsState }) {
  const { options, cities, selectedIndex } = panel.settings;
  // Undefined only for an empty list, as selectedIndex falls back to 0 when the stored index is
  // out of range. The card then shows local time, and so does this row.
  const name = cities[selectedIndex]?.displayName;
  // The value is the index, not the name, because two cities may have the same name.
  const entries = cities.map(({ displayName }, index) => ({
    value: index,
    label: displayName,
    selected: index === selectedIndex,
  }));
  return (
    <SettingsRow
      title="显示城市"
      trailing={
        name === undefined ? (
          '当地时间'
        ) : (
          <DropdownField
            label={name}
            semanticLabel={`显示城市，${name}`}
            choices={[{ entries }]}
            onChange={worldCityIndex => panel.apply({ ...options, worldCityIndex })}
          />
        )
      }
    />
  );
}
