/*
 * Reports one event change as a usage event: without `after` it is a deletion, without `before` a
 * creation, and otherwise an update described by a few traits of the new state, not its texts.
 */
import type { UsageEvents } from '../../app_state/usage_events.ts';
import type { EventChange } from './event_edit.ts';

/** Counts what the user does with events. */
export function recordUsage(usage: UsageEvents, { before, after }: EventChange): void {
  if (!after) usage.record('delete_event');
  else if (!before) usage.record('create_event');
  else {
    usage.record('client_action', {
      action: 'action_event_update',
      all_day: String(after.allDay),
      has_recurrence: String(after.recurrence !== null),
      has_reminder: String((after.reminders?.length ?? 0) > 0),
      special_type: after.specialData?.type ?? 'none',
    });
  }
}
