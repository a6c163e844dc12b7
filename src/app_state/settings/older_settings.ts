/*
 * Derives first values from keys of earlier versions. AppSettings takes such a value only where
 * the setting's own key holds nothing, and then counts it as unsaved, so that the next save writes
 * it under its own key.
 */
import type { Preferences } from '../../platform/preferences.ts';
import { desktopTabIdFromLegacyIndex, navTabIdFromLegacyIndex } from './navigation_tabs.ts';
import { decimal } from './setting_forms.ts';
import type { SettingValues } from './settings_table.ts';

/** First values for settings that earlier versions kept under other keys, or together with another setting. */
export function readOlderSettings(preferences: Preferences): Partial<SettingValues> {
  // A missing switch counts as on; only a stored false leads away from '__last__'.
  const remembers = (key: string) => preferences.getBool(key) !== false;
  const tabIndex = preferences.getNumber('home_tab_cache') ?? 0;
  return {
    homeTabMode: remembers('rememberLastTab') ? '__last__' : 'almanac',
    lastMobileTabId: navTabIdFromLegacyIndex(tabIndex),
    lastDesktopTabId: desktopTabIdFromLegacyIndex(tabIndex),
    formReminderMode: remembers('rememberFormReminder') ? '__last__' : 'default',
    formAllDayMode: remembers('rememberFormAllDay') ? '__last__' : 'false',
    formPriorityMode: remembers('rememberFormPriority') ? '__last__' : '0',
    formTagsMode: remembers('rememberFormTags') ? '__last__' : 'default',
    formListMode: remembers('rememberFormList') ? '__last__' : 'inbox',
    noteBrowserListWidth: decimal(200, 800).read(preferences.getNumber('noteListWidth')) ?? 420,
  };
}
