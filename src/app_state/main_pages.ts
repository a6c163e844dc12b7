import { PageKey } from './page_opener.ts';

/** The sections of the settings, in their order. The account stands above the list. */
export type SettingsSectionKey =
  | 'account'
  | 'software'
  | 'cloudSync'
  | 'appearance'
  | 'calendar'
  | 'todos'
  | 'notes'
  | 'trackers'
  | 'smart'
  | 'reminders'
  | 'widgets'
  | 'navigation'
  | 'festivals'
  | 'accounts'
  | 'help'
  | 'about';

/**
 * The pages that can be opened from everywhere. All others have their key in the lowest folder that opens them. The
 * settings can be opened with a section.
 */
export const settingsPageKey = new PageKey<SettingsSectionKey | undefined>('settings');
/** With what is searched for, where that was typed elsewhere. */
export const searchPageKey = new PageKey<string | undefined>('search');
export const toolsPageKey = new PageKey('tools');
/** Only where the app has the address of a service: see `AccountEntry`. */
export const accountPageKey = new PageKey('account');
