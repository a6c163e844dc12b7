/*
 * Registers the page for sound and reminder settings with its title and size. The page itself
 * comes by a dynamic import, apart from this registration.
 */
import { soundReminderSettingsPageKey } from '../../app_state/main_pages.ts';
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import { registerPage } from '../../ui_common/pages/registered_page.tsx';

const SoundReminderSettingsPage = fetchedPage(
  async () => (await import('./sound_reminder_settings_page.tsx')).SoundReminderSettingsPage,
);

export const pages = [
  registerPage(soundReminderSettingsPageKey, {
    title: '声音与提醒',
    width: 560,
    height: 560,
    Page: SoundReminderSettingsPage,
  }),
];
