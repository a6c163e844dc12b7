import { PageKey } from './page_opener.ts';

/** The pages that can be opened from everywhere. All others have their key in the lowest folder that opens them. */
export const settingsPageKey = new PageKey('settings');
export const searchPageKey = new PageKey('search');
export const toolsPageKey = new PageKey('tools');
export const assistantPageKey = new PageKey('assistant');
/** 声音与提醒 */
export const soundReminderSettingsPageKey = new PageKey('sound_reminder_settings');
