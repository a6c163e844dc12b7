import { RefusedChangeError } from '../../storage/refused_change_error.ts';
import type { EventChange } from './event_edit.ts';
import type { EventCalendars } from './queueable_events.ts';

/** The user has saved into a calendar that was deleted meanwhile. An editor offers another one. */
export class MissingCalendarError extends RefusedChangeError {
  override readonly name = 'MissingCalendarError';

  constructor(readonly categoryId: string) {
    super('这个日历已被删除，请选择其他日历');
  }
}

/** Refuses what the user saves into a calendar that does not exist: it would be shown nowhere. */
export function refuseMissingCalendars(calendars: EventCalendars, changes: readonly EventChange[]): void {
  for (const { after, sync } of changes) {
    if (sync && after && !calendars.findCalendarCategory(after.categoryId)) {
      throw new MissingCalendarError(after.categoryId);
    }
  }
}
