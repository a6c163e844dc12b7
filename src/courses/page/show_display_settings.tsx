/*
 * Shows a sheet of switches for what the timetable displays. Each switch reads its value straight
 * from the app settings and writes a change back at once, so there is nothing to save or cancel
 * when the sheet closes.
 */
import NotesRounded from '@mui/icons-material/NotesRounded';
import PersonOutlineRounded from '@mui/icons-material/PersonOutlineRounded';
import PlaceOutlined from '@mui/icons-material/PlaceOutlined';
import WeekendOutlined from '@mui/icons-material/WeekendOutlined';
import Button from '@mui/material/Button';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { SettingsSwitchRow } from '../../ui_common/rows/settings_switch_row.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import styles from './panels.module.css';

/**
 * `as const` keeps each `setting` a literal key, so that `settings[setting]` is checked as a
 * switch value and a misspelt key fails to compile.
 */
const options = [
  { setting: 'courseViewShowWeekends', title: '周六周日', icon: <WeekendOutlined /> },
  { setting: 'courseViewShowTeacher', title: '任课教师', icon: <PersonOutlineRounded /> },
  { setting: 'courseViewShowLocation', title: '教室 / 地点', icon: <PlaceOutlined /> },
  { setting: 'courseViewShowNotes', title: '课程备注', icon: <NotesRounded /> },
] as const;

/** Lets the user choose which days the timetable has, and what it says of a lesson. */
export async function showDisplaySettings(services: Services): Promise<void> {
  // The result type is `never` because the sheet has no answer to give: the button closes it with
  // null, and the changes are already made by then.
  await services
    .get(presenterKey)
    .showAdaptiveFormSheet<never>('显示设置', close => <DisplaySettings onClose={() => close(null)} />, {
      maxWidth: 400,
      isTitleHidden: true,
    });
}

function DisplaySettings({ onClose }: { readonly onClose: () => void }) {
  const settings = useService(appSettingsKey);
  // `settings` stays the same object when a value in it changes, so this subscription is what
  // makes the switches redraw.
  useNotifier(settings.settingsRevision);
  return (
    <>
      <header className={styles.header}>
        <h2>显示设置</h2>
        <Button onClick={onClose}>完成</Button>
      </header>
      {options.map(({ setting, title, icon }) => (
        <SettingsSwitchRow
          key={setting}
          title={title}
          icon={icon}
          value={settings[setting]}
          onChange={value => settings.change({ [setting]: value })}
        />
      ))}
    </>
  );
}
