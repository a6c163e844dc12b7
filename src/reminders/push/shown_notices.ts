import { parseInteger, textForm } from '../../base/text/stored_values.ts';
import type { Clock } from '../../base/time/clock.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import type { CloudEngine } from '../../cloud/cloud_engine.ts';
import { endOfReminded } from '../../platform/reminded_times.ts';
import type { RemindedTime } from '../../platform/reminders.ts';
import type { NotificationManager } from '../plan/notification_manager.ts';
import type { PushService, ShownNotice } from './push_service.ts';

interface ShownNoticesNeeds {
  readonly clock: Pick<Clock, 'instant'>;
  readonly push: Pick<PushService, 'findNotices'>;
  readonly notifications: Pick<NotificationManager, 'planned' | 'holds'>;
  readonly engine: Pick<CloudEngine, 'changes' | 'isPulling' | 'lastPullSucceeded'>;
}

/** A phone shows notices until they are pressed. What is done, moved, deleted or long over takes its own away. */
export class ShownNotices {
  /** Reminders that had something to ring for when they were last looked at. */
  private readonly known = new Set<string>();
  /** All that the account had at that time is here. */
  private pulledAt = Number.NEGATIVE_INFINITY;
  private pullBegan = Number.NEGATIVE_INFINITY;

  constructor(private readonly needs: ShownNoticesNeeds) {}

  start(): void {
    const { clock, engine, notifications } = this.needs;
    engine.changes.listen(() => {
      if (engine.isPulling) this.pullBegan = clock.instant;
      else if (engine.lastPullSucceeded) this.pulledAt = this.pullBegan;
      if (!engine.isPulling) void this.closeOver();
    });
    notifications.planned.listen(() => void this.closeOver());
  }

  /** Takes away the notices that are over. Never fails. */
  async closeOver(): Promise<void> {
    try {
      for (const notice of await this.needs.push.findNotices()) if (this.isOver(notice)) notice.close();
    } catch (error) {
      console.error('[ShownNotices]', error);
    }
  }

  private isOver({ fields }: ShownNotice): boolean {
    const id = textForm(fields.reminder_id);
    // Earlier versions of the service do not say which reminder it is.
    if (!id) return false;
    const payload = [fields.event_id, fields.todo_id, fields.payload].map(textForm).find(Boolean) ?? '';
    const texts = { title: '', body: '', isContinuous: false };
    const time = parseInteger(fields.trigger_time) ?? 0;
    if (
      endOfReminded(deviceTimeZone(), { time, reading: null, begin: beginOf(id) }) <= this.needs.clock.instant
    ) {
      return true;
    }
    if (this.needs.notifications.holds({ id, payload, time: 0, reading: null, ...texts })) {
      this.known.add(id);
      return false;
    }
    // What was made on another device may not be here yet.
    return this.known.has(id) || time < this.pulledAt;
  }
}

/** When the thing of a reminder begins, which the id says. */
function beginOf(id: string): RemindedTime | null {
  const start = DateTime.parse(id.split('|').at(-2) ?? '');
  return start && { time: start.instant, reading: null, isAllDay: false, length: null };
}
