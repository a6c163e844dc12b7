/*
 * Lets the user set how ticket sales appear in the months and how many days ahead tickets are
 * sold. The page keeps no state of its own: each control shows a value from the app's settings and
 * writes it back with `settings.change`. The revision then draws the page again with the new
 * value.
 */
import Button from '@mui/material/Button';
import type { TrainTicketFontSize } from '../../app_state/enumerations.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { SettingsGroup } from '../../ui_common/rows/settings_group.tsx';
import { SettingsRow } from '../../ui_common/rows/settings_row.tsx';
import { SettingsSwitchRow } from '../../ui_common/rows/settings_switch_row.tsx';
import { DropdownField } from '../../ui_common/segments/dropdown_field.tsx';
import {
  SegmentedButtonGroup,
  type SegmentedButtonOption,
} from '../../ui_common/segments/segmented_button_group.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import styles from './ticket_settings_page.module.css';

/**
 * The options stand in this order from left to right. `value` is what the settings store, `label`
 * only what the user reads.
 */
const fontSizes: readonly SegmentedButtonOption<TrainTicketFontSize>[] = [
  { value: 'small', label: '小' },
  { value: 'medium', label: '中' },
  { value: 'large', label: '大' },
];
/**
 * Decides when the button to restore is shown and what it sets. The texts 默认 15 天 and 恢复 15 天
 * spell the number out, so they have to change together with it.
 */
const usualPresaleDays = 15;
/**
 * The numbers 1 to 60: index 0 gives 1 and index 59 gives 60. A stored value outside them would
 * still be named on the field, but no entry would be marked as selected.
 */
const presaleChoices = Array.from({ length: 60 }, (_, index) => index + 1);

export function TicketDisplaySettingsPage() {
  const settings = useService(appSettingsKey);
  // The settings object itself stays the same, so the page has to listen for changes. Without this
  // the switches would go on showing their old values after a press.
  useNotifier(settings.settingsRevision);
  // Used in three places that must agree: the button to restore, which hides at 15, the text of
  // the field and the selected entry.
  const { trainTicketPresaleDays: presaleDays } = settings;
  // The callbacks name their parameter after the setting, so that the shorthand `{
  // trainTicketOnlyHoliday }` changes that one value and leaves the others alone.
  return (
    <div className={styles.page}>
      <SettingsGroup>
        <SettingsSwitchRow
          title="在主日历显示"
          subtitle="在月历日期格中显示可购票的出行日期"
          value={settings.trainTicketCalendarEnabled}
          onChange={trainTicketCalendarEnabled => settings.change({ trainTicketCalendarEnabled })}
        />
        <SettingsSwitchRow
          title="仅显示节假日抢票"
          subtitle="只影响主日历；关闭后显示全部日期的抢票信息"
          value={settings.trainTicketOnlyHoliday}
          onChange={trainTicketOnlyHoliday => settings.change({ trainTicketOnlyHoliday })}
        />
        <SettingsRow
          title="抢票字号"
          subtitle="调整月历中抢票信息的文字大小"
          trailing={
            <SegmentedButtonGroup
              label="抢票字号"
              value={settings.trainTicketFontSize}
              options={fontSizes}
              onChange={trainTicketFontSize => settings.change({ trainTicketFontSize })}
            />
          }
        />
      </SettingsGroup>
      <SettingsGroup>
        <SettingsRow
          title="网络购票预售期"
          subtitle="默认 15 天，可按实际购票规则调整"
          trailing={
            <span className={styles.presale}>
              {presaleDays !== usualPresaleDays && (
                <Button
                  size="small"
                  onClick={() => settings.change({ trainTicketPresaleDays: usualPresaleDays })}
                >
                  恢复 15 天
                </Button>
              )}
              <DropdownField
                label={`${presaleDays} 天`}
                semanticLabel={`网络购票预售期，${presaleDays} 天`}
                choices={[
                  {
                    entries: presaleChoices.map(days => ({
                      value: days,
                      label: `${days} 天`,
                      selected: days === presaleDays,
                    })),
                  },
                ]}
                onChange={trainTicketPresaleDays => settings.change({ trainTicketPresaleDays })}
                minWidth={112}
              />
            </span>
          }
        />
      </SettingsGroup>
    </div>
  );
}
