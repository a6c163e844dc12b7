/*
 * Registers two gallery views under one title: the rows of sound settings, and the sheet for the
 * reminder mode, opened with 'alarm' selected.
 */
import { OpenedSample } from '../../form_parts/opened_sample.tsx';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { showReminderModeSheet } from './reminder_mode_sheet.tsx';
import { ReminderSoundSettingsView } from './reminder_sound_settings_view.tsx';

export const screen: RegisteredScreen = {
  title: '声音与提醒',
  views: {
    声音: () => <ReminderSoundSettingsView />,
    持续提醒方式: () => <OpenedSample open={presenter => showReminderModeSheet(presenter, 'alarm')} />,
  },
};
