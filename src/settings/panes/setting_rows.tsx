import { type AppSettings, appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { SettingName, SettingValues } from '../../app_state/settings/settings_table.ts';
import { ChoiceField, type ChoiceOption } from '../../form_parts/choice_field.tsx';
import { SettingsRow } from '../../ui_common/rows/settings_row.tsx';
import { SettingsSwitchRow } from '../../ui_common/rows/settings_switch_row.tsx';
import {
  SegmentedButtonGroup,
  type SegmentedButtonOption,
} from '../../ui_common/segments/segmented_button_group.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';

/** The settings as they are now. The view is drawn again when one of them changes, here or elsewhere. */
export function useSettings(): AppSettings {
  const settings = useService(appSettingsKey);
  useNotifier(settings.settingsRevision);
  return settings;
}

/** Names of the settings with values of this kind. */
type SettingOf<Value> = {
  [Name in SettingName]: SettingValues[Name] extends Value ? Name : never;
}[SettingName];

interface RowProps<Name extends SettingName> {
  readonly setting: Name;
  readonly title: string;
  readonly subtitle?: string;
}

function settingValue<Name extends SettingName>(settings: SettingValues, setting: Name): SettingValues[Name] {
  return settings[setting];
}

/** A row for a setting that is on or off. */
export function SwitchRow({ setting, ...texts }: RowProps<SettingOf<boolean>>) {
  const settings = useSettings();
  return (
    <SettingsSwitchRow
      {...texts}
      value={settings[setting]}
      onChange={isOn => settings.change({ [setting]: isOn })}
    />
  );
}

interface SegmentsRowProps<Name extends SettingName> extends RowProps<Name> {
  readonly options: readonly SegmentedButtonOption<SettingValues[Name]>[];
}

/** A row for a setting with a few values, which all stay in sight. */
export function SegmentsRow<Name extends SettingName>({
  setting,
  options,
  ...texts
}: SegmentsRowProps<Name>) {
  const settings = useSettings();
  return (
    <SettingsRow
      {...texts}
      trailing={
        <SegmentedButtonGroup
          label={texts.title}
          value={settingValue(settings, setting)}
          options={options}
          onChange={value => settings.change({ [setting]: value })}
        />
      }
    />
  );
}

interface ChoiceRowProps<Name extends SettingName> extends RowProps<Name> {
  readonly options: readonly ChoiceOption<SettingValues[Name]>[];
  /** The text while the value is none of the options. */
  readonly otherwise?: string;
}

/** A row for a setting with its values in a menu. */
export function ChoiceRow<Name extends SettingName>({
  setting,
  options,
  otherwise,
  ...texts
}: ChoiceRowProps<Name>) {
  const settings = useSettings();
  return (
    <SettingsRow
      {...texts}
      trailing={
        <ChoiceField
          label={texts.title}
          value={settingValue(settings, setting)}
          options={options}
          otherwise={otherwise}
          onChange={value => settings.change({ [setting]: value })}
        />
      }
    />
  );
}
