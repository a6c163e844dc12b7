import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { calendarAccountManagerKey } from '../calendars/calendar_account_manager.ts';
import type { CalendarCategory } from '../calendars/calendar_category.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';
import { changeEventOccurrence } from '../series/event_series.ts';
import { eventManagerKey } from '../store/event_manager.ts';
import { canMoveToCategory, needsCrossAccountMove } from './calendar_rights.ts';
import { eventMoverKey } from './event_mover.ts';
import { seriesNeedsOf } from './series_needs.ts';

/** Whether an event that is stored can go into that calendar, wherever it lies. */
export function canMoveAnywhere(services: Services, fromId: string, to: CalendarCategory): boolean {
  // Events that are only proposed lie nowhere yet.
  if (services.get(eventManagerKey).detached) return to.isWritable;
  const calendars = services.get(calendarAccountManagerKey);
  if (canMoveToCategory(calendars, fromId, to)) return true;
  const from = calendars.findCalendarCategory(fromId);
  return from !== null && services.find(eventMoverKey)?.canMove(from, to) === true;
}

/** Whether only a move to another account can bring the event into that calendar. */
export function isMoveAway(services: Services, fromId: string, toId: string): boolean {
  const { detached } = services.get(eventManagerKey);
  return !detached && needsCrossAccountMove(services.get(calendarAccountManagerKey), fromId, toId);
}

/** Moves an event to another account with all its days. False when it stays, and the user knows why. */
export async function moveAway(
  services: Services,
  series: CalendarEvent,
  date: DateTime,
  edit: (event: CalendarEvent) => CalendarEvent,
): Promise<boolean> {
  const needs = seriesNeedsOf(services);
  const context = { ...needs, events: needs.events.events };
  const { updated } = changeEventOccurrence(context, { series, date, scope: 'all', edit });
  const edited = updated.find(({ id }) => id === series.id);
  const mover = services.find(eventMoverKey);
  return edited !== undefined && mover !== null && (await mover.move(series, edited));
}
