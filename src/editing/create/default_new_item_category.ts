import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import { defaultCategoryId } from '../../events/calendars/built_in_calendars.ts';
import type { CalendarAccountManager } from '../../events/calendars/calendar_account_manager.ts';

/**
 * The calendar of a new event: the one that the user has set, be it hidden now, else the one that they chose last, unless
 * that is hidden.
 */
export function defaultNewItemCategory(
  { defaultEventCalendarId, lastEventCategoryId }: AppSettings,
  calendars: Pick<CalendarAccountManager, 'findCalendarCategory'>,
): string {
  const [own, last] = [defaultEventCalendarId, lastEventCategoryId].map(id =>
    calendars.findCalendarCategory(id),
  );
  if (own?.isWritable) return own.id;
  return last?.isWritable && last.isEnabled ? last.id : defaultCategoryId;
}
