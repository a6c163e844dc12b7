import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import { defaultCategoryId } from '../../events/calendars/built_in_calendars.ts';
import type { CalendarAccountManager } from '../../events/calendars/calendar_account_manager.ts';

/** The calendar of a new event: as the user has set it, else the one that they chose last; none that is hidden now. */
export function defaultNewItemCategory(
  { defaultEventCalendarId: mode, lastEventCategoryId }: AppSettings,
  calendars: Pick<CalendarAccountManager, 'findCalendarCategory'>,
): string {
  const chosen = calendars.findCalendarCategory(mode) ?? calendars.findCalendarCategory(lastEventCategoryId);
  return chosen?.isWritable && chosen.isEnabled ? chosen.id : defaultCategoryId;
}
