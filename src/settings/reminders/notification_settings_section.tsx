/*
 * Puts together the settings for sound and reminders: a hint when notices cannot come, the
 * switches, the sounds and the default reminders. The switches for the app and for mails each have
 * a view state, which does the asking and sending and supplies the busy flag, while the values
 * shown come from the settings. What the device can do by itself is asked once the section is on
 * screen and decides whether ringing in the background is offered.
 */
import NotificationsOffOutlined from '@mui/icons-material/NotificationsOffOutlined';
import Button from '@mui/material/Button';
import { useContext, useEffect, useState } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import { homeScreenHelp } from '../../reminders/ringing/window_notices.ts';
import { backgroundRingingKey } from '../../reminders/settings/background_ringing.ts';
import { ReminderSoundSettingsView } from '../../reminders/settings/reminder_sound_settings_view.tsx';
import { useAccount } from '../../ui_common/account/use_account.tsx';
import { SettingsGroup } from '../../ui_common/rows/settings_group.tsx';
import { SettingsRow } from '../../ui_common/rows/settings_row.tsx';
import { SettingsSwitchRow } from '../../ui_common/rows/settings_switch_row.tsx';
import { ServicesContext, useService } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { useSettings } from '../panes/setting_rows.tsx';
import { AppNotificationsState } from './app_notifications.ts';
import { DefaultReminders } from './default_reminders.tsx';
import { EmailNotificationsState } from './email_notifications.ts';

/** 声音与提醒 */
export function NotificationSettingsSection() {
  const settings = useSettings();
  // The whole container is handed on, because the view state looks up the services it needs by
  // itself.
  const services = useContext(ServicesContext);
  const notifications = useViewState(AppNotificationsState, { services });
  const background = useService(backgroundRingingKey);
  const canRingInBackground = useAlarms();
  const { enableAppNotifications, ringsInBackground } = settings;

  // At most one of the two hints appears: where the home screen is needed, the button to allow
  // notices would not help, so the help text takes its place. The button also stays away while the
  // user has notices switched off. For ringing in the background, anything but a stored true shows
  // as off.
  return (
    <>
      {!notifications.isAllowed && !notifications.needsHomeScreen && enableAppNotifications && (
        <SettingsGroup>
          <SettingsRow
            title="开启通知，及时收到提醒"
            icon={<NotificationsOffOutlined />}
            trailing={
              <Button variant="outlined" size="small" onClick={() => notifications.allow()}>
                去开启
              </Button>
            }
          />
        </SettingsGroup>
      )}
      {notifications.needsHomeScreen && (
        <SettingsGroup>
          <SettingsRow
            title={homeScreenHelp.title}
            subtitle={homeScreenHelp.text}
            icon={<NotificationsOffOutlined />}
          />
        </SettingsGroup>
      )}
      <SettingsGroup>
        <SettingsSwitchRow
          title="应用通知"
          value={enableAppNotifications}
          busy={notifications.isSending}
          onChange={isOn => notifications.switch(isOn)}
        />
        {canRingInBackground && enableAppNotifications && (
          <SettingsSwitchRow
            title="关闭窗口后继续提醒"
            subtitle="Corvel日历留在后台，到点照常响铃"
            value={ringsInBackground === true}
            onChange={isOn => background.answer(isOn)}
          />
        )}
        <EmailNotificationsRow />
      </SettingsGroup>
      <ReminderSoundSettingsView />
      <DefaultReminders />
    </>
  );
}

/** The switch for reminders by mail. The service sends them, whether or not a device is on. */
function EmailNotificationsRow() {
  const services = useContext(ServicesContext);
  const account = useAccount();
  const notifications = useViewState(EmailNotificationsState, { services });
  const { enableEmailNotifications } = useSettings();
  // This must stay below the hooks, as React needs them to run in the same order on each render,
  // with or without an account.
  if (!account) return null;
  // Without a session the switch shows off, whatever the setting holds. A press then asks for on,
  // and the state has the user sign in first.
  return (
    <SettingsSwitchRow
      title="邮件通知"
      subtitle="设备关机时也能收到日程和待办的提醒"
      value={account.isSignedIn && enableEmailNotifications}
      busy={notifications.isSending}
      onChange={isOn => notifications.switch(isOn)}
    />
  );
}

/** Whether the device rings by itself. */
function useAlarms(): boolean {
  const { reminders } = useService(deviceKey);
  // Starts as false, so the row for the background is missing until the device has answered, and
  // it stays missing if the question fails; the error is just logged.
  const [hasAlarms, setHasAlarms] = useState(false);
  useEffect(() => {
    reminders.abilities().then(
      ({ alarms }) => setHasAlarms(alarms),
      error => console.error('[NotificationSettings]', error),
    );
  }, [reminders]);
  return hasAlarms;
}
