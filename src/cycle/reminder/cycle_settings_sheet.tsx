/*
 * Draws the settings page and leaves the storing to CycleSettingsState. The settings are read from
 * the state on each render, and a changed control calls one of its save methods at once, so there
 * is no button to confirm. Which rows appear depends on whether the reminder is on, whether the
 * last check left a warning and whether there is a sync. DayCount is the dropdown that the three
 * settings counted in days share.
 */
import InfoOutlined from '@mui/icons-material/InfoOutlined';
import Button from '@mui/material/Button';
import LinearProgress from '@mui/material/LinearProgress';
import { useContext } from 'react';
import { settingsPageKey } from '../../app_state/main_pages.ts';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { PageHeader } from '../../ui_common/pages/page_header.tsx';
import { showHourMinuteWheelSheet } from '../../ui_common/pickers/times/hour_minute_wheel_sheet.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { SettingsGroup } from '../../ui_common/rows/settings_group.tsx';
import { SettingsRow } from '../../ui_common/rows/settings_row.tsx';
import { SettingsSwitchRow } from '../../ui_common/rows/settings_switch_row.tsx';
import { DropdownField } from '../../ui_common/segments/dropdown_field.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { CycleColors } from '../page/look/cycle_colors.tsx';
import { cycleLengthRange, periodLengthRange, reminderDaysRange } from '../rules/cycle_settings.ts';
import styles from './cycle_settings_sheet.module.css';
import { CycleSettingsState } from './cycle_settings_sheet.ts';

/**
 * Builds four paragraphs parted by blank lines. The last two depend on whether there is a sync,
 * since only then do settings travel with the account and the cloud tell reminders as well. The
 * figures are plain text, so they must be changed together with the rules they describe. By these
 * rules a period expected on 29 January puts ovulation on the 15th and its range on the 10th to
 * the 16th.
 */
const explain = (isSynced: boolean) =>
  [
    '通常周期天数指两次经期开始日之间的天数；通常经期天数指每次持续的天数。样本不足时按这些设置初步预计。',
    '默认显示未来 3 个周期的经期预计，实际记录更新后重新计算。排卵日按下次预计经期开始前 14 天估算，预计范围为该日前 5 天至后 1 天，不代表已确认排卵；排卵期和排卵日只对应下次经期。',
    isSynced
      ? '暂停预测后仍可正常记录。提醒按预计开始范围的第一天计算；开关、提前天数、时间和时区随账号同步。过期时刻不会因重启而补排；云端推送和邮件遵循提醒设置。'
      : '暂停预测后仍可正常记录。提醒按预计开始范围的第一天计算。过期时刻不会因重启而补排。',
    isSynced
      ? '登录后按云同步设置同步到当前账号。主日历展示和本机通知由此设备控制，关闭本机通知不关闭账号云端提醒。预计仅供日程安排参考，不能用于避孕或诊断。'
      : '预计仅供日程安排参考，不能用于避孕或诊断。',
  ].join('\n\n');

/** The page 周期设置. */
export function CycleSettingsSheet() {
  const services = useContext(ServicesContext);
  const state = useViewState(CycleSettingsState, { services });
  const presenter = services.get(presenterKey);
  // These are getters on the state, read anew on each render. Keeping a copy here would show old
  // values after a save or a sync.
  const { cycles, warning, isBusy: busy } = state;
  const { cycleLength, periodLength, predictionPaused } = cycles.currentSettings;
  const { show, reminders, lead } = cycles.reminderSettings;

  // Saves only if the wheel gives a time. That is an object, so midnight passes the check as well.
  // The state stores minutes of the day: 21:30 becomes 21 * 60 + 30 = 1290.
  async function chooseTime() {
    const time = await showHourMinuteWheelSheet(presenter, state.reminderTime);
    if (time) await state.setTime(time);
  }

  // The rows under the reminder switch build on each other: lead and time need the reminder on,
  // the retry row also needs a warning, and the permission row also needs a browser that can still
  // be asked. A check that succeeds sets the warning to null, and both of the last rows go. The
  // wrapper of the progress bar stays while nothing is being saved; only the bar comes and goes.
  return (
    <CycleColors className={styles.sheet}>
      <PageHeader title="周期设置">
        <CvAppBarActionButton
          icon={<InfoOutlined />}
          tooltip="设置说明"
          onClick={() =>
            presenter.showConfirmDialog({
              title: '周期设置说明',
              message: explain(state.sync !== null),
              confirmLabel: '知道了',
              isNotice: true,
            })
          }
        />
      </PageHeader>
      <div className={styles.progress}>{busy && <LinearProgress aria-label="正在保存" />}</div>
      <div className={styles.groups}>
        <SettingsGroup title="周期设置">
          <SettingsRow
            title="通常周期天数"
            subtitle="两次经期开始相隔的天数"
            trailing={
              <DayCount
                name="通常周期天数"
                range={cycleLengthRange}
                value={cycleLength}
                onChange={days => state.saveSettings({ cycleLength: days })}
              />
            }
          />
          <SettingsRow
            title="通常经期天数"
            subtitle="每次经期持续的天数"
            trailing={
              <DayCount
                name="通常经期天数"
                range={periodLengthRange}
                value={periodLength}
                onChange={days => state.saveSettings({ periodLength: days })}
              />
            }
          />
          <SettingsSwitchRow
            title="暂停预测"
            subtitle="暂停后仍可正常记录"
            value={predictionPaused}
            onChange={isPaused => state.saveSettings({ predictionPaused: isPaused })}
          />
        </SettingsGroup>
        <SettingsGroup title="展示与提醒">
          <SettingsSwitchRow
            title="显示在主日历"
            value={show}
            onChange={isShown => state.saveReminder({ show: isShown })}
          />
          <SettingsSwitchRow
            title="经期提醒"
            subtitle={state.reminderText}
            value={reminders}
            onChange={isOn => state.setReminders(isOn)}
          />
          {reminders && (
            <SettingsRow
              title="提前天数"
              subtitle="以预计开始范围的第一天计算"
              trailing={
                <DayCount
                  name="提前天数"
                  range={reminderDaysRange}
                  value={lead}
                  onChange={days => state.saveReminder({ lead: days })}
                />
              }
            />
          )}
          {reminders && (
            <SettingsRow
              title="提醒时间"
              subtitle={state.zoneText}
              trailing={`${state.reminderTime}`}
              onClick={chooseTime}
            />
          )}
          {reminders && warning && (
            <SettingsRow
              title="重新安排提醒"
              trailing={
                <Button size="small" onClick={() => state.checkReminder()}>
                  重试
                </Button>
              }
            />
          )}
          {reminders && warning && state.canAskForNotices && (
            <SettingsRow
              title="系统通知权限"
              trailing={
                <Button size="small" onClick={() => state.askForNotices()}>
                  通知设置
                </Button>
              }
            />
          )}
        </SettingsGroup>
        {state.sync && (
          <SettingsGroup title="同步">
            <SettingsRow
              title="云同步设置"
              subtitle="与日程、待办共用云同步开关"
              onClick={() => services.get(pageOpenerKey).open(settingsPageKey, 'cloudSync')}
            />
          </SettingsGroup>
        )}
      </div>
    </CycleColors>
  );
}

interface DayCountProps {
  /**
   * Spoken together with the value, because the closed dropdown shows the value alone.
   */
  readonly name: string;
  /**
   * Both ends can be chosen.
   */
  readonly range: { readonly least: number; readonly most: number };
  readonly value: number;
  /**
   * Receives the number of days itself, not the position in the list.
   */
  readonly onChange: (days: number) => void;
}

/**
 * Offers each whole number of days in the range. A range from 0 to 3 gives four entries: 当天, 1 天,
 * 2 天 and 3 天.
 */
function DayCount({ name, range: { least, most }, value, onChange }: DayCountProps) {
  // Zero has a wording of its own because a lead of 0 means the first day of the expected range
  // itself.
  const labelOf = (days: number) => (days === 0 ? '当天' : `${days} 天`);
  // The 1 is added because most belongs to the range. A value outside the range marks no entry as
  // selected, though the closed field still shows it.
  const entries = Array.from({ length: most - least + 1 }, (_, index) => least + index).map(days => ({
    value: days,
    label: labelOf(days),
    selected: days === value,
  }));
  return (
    <DropdownField
      label={labelOf(value)}
      semanticLabel={`${name}，${labelOf(value)}`}
      choices={[{ entries }]}
      onChange={onChange}
      maxWidth={140}
    />
  );
}
