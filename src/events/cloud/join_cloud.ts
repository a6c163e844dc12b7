/*
 * Registers calendars and events with the cloud engine as two kinds, calendars first. Both work on
 * the same `events` and share two sets of strings.
 */
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { calendarMoveLockKey } from '../../cloud/calendar_move_lock.ts';
import { cloudEngineKey } from '../../cloud/cloud_engine.ts';
import type { SyncedKind } from '../../cloud/synced_kind.ts';
import { calendarAccountManagerKey } from '../calendars/calendar_account_manager.ts';
import type { CalendarCategory } from '../calendars/calendar_category.ts';
import { calendarDeleter } from '../calendars/calendar_deleter.ts';
import { seriesNeedsOf } from '../operations/series_needs.ts';
import { cloudCalendars } from './calendars/cloud_calendars.ts';
import { cloudEvents } from './cloud_events.ts';

export function joinCloud(services: Services, synced: SyncedKind<CalendarCategory>): void {
  const cloud = services.get(cloudEngineKey);
  const calendars = services.get(calendarAccountManagerKey);
  const deleter = calendarDeleter(services);
  const needs = seriesNeedsOf(services);
  // Both kinds must get these same two instances: what one adds, the other sees at once. A copy
  // for either would cut that link.
  const [withoutCalendar, orphans] = [new Set<string>(), new Set<string>()];
  const { events } = needs;
  cloud.addKind(cloudCalendars({ calendars, deleter, synced, events, withoutCalendar, orphans }));
  const moves = services.get(calendarMoveLockKey);
  const { clock } = services.get(deviceKey);
  // The fields after the spread win over any of the same name in `needs`.
  cloud.addKind(cloudEvents({ ...needs, moves, withoutCalendar, orphans, clock }));
}
