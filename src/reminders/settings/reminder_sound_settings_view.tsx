/*
 * Draws the rows for sounds and continuous reminders, and opens the sheets behind them. The view
 * gathers the services for a `ReminderSoundSettingsState`, which does the work and has the view
 * redrawn when the settings change. Rows that open a sheet wait for its result and pass it to that
 * state. What is shown depends on whether the device can ring while the app is closed.
 */
import { useContext } from 'react';
import { appMomentsKey } from '../../app_state/app_moments.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { soundsKey } from '../../app_state/sounds.ts';
import { useAccount } from '../../ui_common/account/use_account.tsx';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { SettingsGroup } from '../../ui_common/rows/settings_group.tsx';
import { SettingsRow } from '../../ui_common/rows/settings_row.tsx';
import { SettingsSwitchRow } from '../../ui_common/rows/settings_switch_row.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { notificationManagerKey } from '../plan/notification_manager.ts';
import { windowNoticesKey } from '../ringing/window_notices.ts';
import { reminderSoundsKey } from '../sounds/reminder_sounds.ts';
import { showReminderModeSheet } from './reminder_mode_sheet.tsx';
import {
  type ReminderSoundSettingsProps,
  ReminderSoundSettingsState,
  type SoundKind,
} from './reminder_sound_settings.ts';
import { showSoundPicker } from './sound_picker.tsx';
import { soundTestKey } from './sound_test.ts';

/** Two groups of rows for a settings page. */
export function ReminderSoundSettingsView() {
  const services = useContext(ServicesContext);
  const settings = services.get(appSettingsKey);
  const presenter = services.get(presenterKey);
  const device = services.get(deviceKey);
  const { ringsWhenClosed } = device.abilities;
  const notices = services.get(windowNoticesKey);
  const account = useAccount();
  // Only a plain false counts as signed out. Without an account object the comparison fails, and
  // the text about the phone's own sound is used.
  const soundWhenClosed =
    account?.isSignedIn === false ? '应用关闭后不会提醒，登录账号才会' : '应用关闭时，用手机自己的通知声音';
  // `player` is looked up with `find`, as it may be null where nothing can be heard. The state
  // then skips the previews.
  const props: ReminderSoundSettingsProps = {
    settings,
    device,
    notifications: services.get(notificationManagerKey),
    reminderSounds: services.get(reminderSoundsKey),
    soundTest: services.get(soundTestKey),
    player: services.find(soundsKey),
    moments: services.get(appMomentsKey),
    toasts: services.get(toastCenterKey),
  };
  const panel = useViewState(ReminderSoundSettingsState, props);

  async function pickSound(kind: SoundKind) {
    // Resolves when the picker is closed. Sounds chosen in it have taken effect by then; what
    // comes back is just a wish to import or to test.
    const action = await showSoundPicker(presenter, panel, kind);
    // The preview ends with the picker and before the action, so that it does not sound into a
    // trial reminder.
    panel.stopSoundPreview();
    if (action) await panel.run(action);
  }

  async function pickMode() {
    const mode = await showReminderModeSheet(presenter, settings.reminderMode);
    // Turning away from the sheet gives null and leaves the mode as it is.
    if (mode) await panel.setMode(mode);
  }

  // The footnote names a missing ringtone first. Failing that, it tells what happens once the app
  // is closed, but only on a device that cannot ring then and does not need the home screen first.
  // The second group needs a device that rings when closed; its row for the mode also needs
  // continuous reminders to be on and alarms to be supported. `settings` is read directly here,
  // which stays current because the state listens to `settingsRevision`.
  return (
    <>
      <SettingsGroup
        footnote={
          panel.soundFallback
            ? '铃声不可用，已使用默认声音'
            : !ringsWhenClosed && !notices.needHomeScreen && soundWhenClosed
        }
      >
        <SettingsRow
          title="提醒铃声"
          trailing={panel.ringtoneLabel}
          busy={panel.busy}
          onClick={() => pickSound('ringtone')}
        />
        <SettingsRow
          title="完成提示音"
          trailing={panel.completionLabel}
          busy={panel.busy}
          onClick={() => pickSound('completion')}
        />
      </SettingsGroup>
      {ringsWhenClosed && (
        <SettingsGroup>
          <SettingsSwitchRow
            title="全局持续提醒"
            value={settings.continuousReminders}
            onChange={isOn => panel.setContinuous(isOn)}
          />
          {settings.continuousReminders && panel.alarmSupported && (
            <SettingsRow
              title="提醒方式"
              trailing={settings.reminderMode === 'alarm' ? '闹钟提醒' : '通知提醒'}
              onClick={pickMode}
            />
          )}
        </SettingsGroup>
      )}
    </>
  );
}
