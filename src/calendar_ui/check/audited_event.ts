import { specialAccountId } from '../../events/calendars/built_in_calendars.ts';
import type { CalendarAccount } from '../../events/calendars/calendar_account.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import type { EventCalendars } from '../../events/store/queueable_events.ts';

/** An event as it is stored, with what the check has to know of its calendar. */
export interface AuditedEvent {
  readonly event: CalendarEvent;
  /** The title without differences in case and blanks: copies are found by it. */
  readonly plainTitle: string;
  readonly calendarName: string;
  readonly accountName: string;
  readonly isWritable: boolean;
  /** Why the event cannot be deleted together with others; null when it can. */
  readonly blockReason: string | null;
}

/** An event with what the check needs. Null for what is no appointment, or in a calendar that the user does not see. */
export function auditedEvent(calendars: EventCalendars, event: CalendarEvent): AuditedEvent | null {
  const category = calendars.findCalendarCategory(event.categoryId);
  if (!category?.isEnabled || category.accountId === specialAccountId) return null;
  if (event.isDraft || !event.start || (event.specialData?.type ?? 'none') !== 'none') return null;
  const account = calendars.findAccount(category.accountId);
  const { name: calendarName, isWritable } = category;
  return {
    ...{ event, calendarName, isWritable },
    plainTitle: event.title.trim().replaceAll(/\s+/g, ' ').toLowerCase(),
    accountName: account?.displayName || '日历',
    blockReason: isWritable ? blockReasonOf(event, account) : '只读日历不能删除',
  };
}

/** A lesson as an event. Each is in the timetable once, so its id is its title: nothing is its copy. */
export function auditedLesson(entry: ViewEntry): AuditedEvent & { readonly entry: ViewEntry } {
  return {
    entry,
    event: new CalendarEvent({ id: entry.id, title: entry.title, start: entry.start, end: entry.end }),
    plainTitle: entry.id,
    calendarName: '课程表',
    accountName: '日历',
    isWritable: false,
    blockReason: '请在课程表中修改',
  };
}

/** Marks an event that shares its file on the server with others. */
const componentMarker = '#cvcal-component=';

function blockReasonOf(
  { recurrence, remoteId }: CalendarEvent,
  account: CalendarAccount | null,
): string | null {
  const unsafe = '此来源暂不支持安全批量删除，请点击日程单独管理';
  const withoutDays = '此来源暂不支持批量删除循环实例，请点击日程单独管理';
  switch (account?.type) {
    case 'local':
      return null;
    case 'caldav':
      return remoteId.includes(componentMarker) ? unsafe : null;
    case 'outlook':
      return recurrence ? withoutDays : null;
    case 'system':
      return recurrence && remoteId.trim() === '' ? withoutDays : null;
    default:
      return unsafe;
  }
}
