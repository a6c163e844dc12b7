import { PageKey } from './page_opener.ts';

/** The sections of the settings, in the order of their list. The account stands above it. */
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
 * The settings, opened with a section or without one. The keys in this file are of pages that can be opened from
 * everywhere; all others stand in the lowest folder that opens them.
 */
export const settingsPageKey = new PageKey<SettingsSectionKey | undefined>('settings');
/** The search, opened with what is searched for where that was typed elsewhere. */
export const searchPageKey = new PageKey<string | undefined>('search');
export const toolsPageKey = new PageKey('tools');
/** The page of the account. It exists only where the app has the address of a service: see `AccountEntry`. */
export const accountPageKey = new PageKey('account');
