import type { Services } from '../../app_state/services.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import {
  hasComponentMarker,
  icsComponentIdentity,
  stripComponentMarker,
} from '../../exchange/ics/write/component_identity.ts';

/** By which a server knows a series that is stored here day by day. */
export function wholeSeriesOf(services: Services, days: readonly CalendarEvent[]): CalendarEvent | null {
  const calendars = services.get(calendarAccountManagerKey);
  const [first] = days;
  const category = first && calendars.findCalendarCategory(first.categoryId);
  const type = category && calendars.findAccount(category.accountId)?.type;
  if (!first || !type || type === 'local') return null;
  const whole = first.copyWith({ recurrenceId: '', recurrenceIdDate: null, etag: '' });
  if (type === 'outlook') return whole.copyWith({ remoteId: whole.icsUid });
  // What was changed alone has another id at Google.
  const named = days.find(({ remoteId }) => hasComponentMarker(remoteId));
  if (!named) return null;
  const remoteId = stripComponentMarker(named.remoteId);
  return whole.copyWith({ remoteId: type === 'google' ? remoteId : icsComponentIdentity(remoteId, whole) });
}
