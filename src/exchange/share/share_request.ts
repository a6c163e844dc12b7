import { TodoPriority } from '../../app_state/enumerations.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { shareItemType } from '../../events/operations/report_share_action.ts';
import { cssColor, opaque } from '../../ui_common/look/color.ts';
import type { SharedItem } from './shared_item.ts';

/** What friends see besides titles and times, and what they can do. */
export interface ShareOptions {
  readonly allowSave: boolean;
  readonly allowIcs: boolean;
  readonly showLocation: boolean;
  readonly showNotes: boolean;
  readonly showOwner: boolean;
}

interface ShareRequest {
  readonly items: readonly SharedItem[];
  readonly title: string;
  /** Milliseconds since 1970; 0 for a share without an end. */
  readonly expiresAt: number;
  readonly options: ShareOptions;
}

const defaultColor = 0xff3b82f6;

/** What the service is sent for a share. It keeps only what the options allow. */
export function shareRequestBody({ items, title, expiresAt, options }: ShareRequest): JsonObject {
  const permissions = {
    allow_save: options.allowSave,
    allow_ics: options.allowIcs,
    show_location: options.showLocation,
    show_notes: options.showNotes,
    show_owner: options.showOwner,
  };
  return {
    share_type: 'event',
    title,
    summary: items
      .slice(0, 3)
      .map(({ entry }) => entry.title.trim())
      .join('、'),
    source_name: 'Corvel日历',
    expires_at_ms: expiresAt,
    // Friends read the times by this clock.
    time_zone: deviceTimeZone().name,
    permissions,
    privacy: permissions,
    snapshot: { version: 2, event_count: items.length, events: items.map(sharePayloadOf) },
  };
}

function sharePayloadOf({ item, entry, label }: SharedItem): JsonObject {
  const color = cssColor(opaque(entry.color ?? defaultColor));
  const shown = {
    id: item.isOccurrence() ? item.id : item.remoteId || item.id,
    module_type: shareItemType(item),
    title: entry.title.trim(),
    start_at_ms: entry.start.instant,
    end_at_ms: (entry.end ?? entry.start).instant,
    start_timezone: item.startTimezone?.trim() ?? '',
    end_timezone: item.endTimezone?.trim() ?? '',
    all_day: item.allDay,
    location: item.location?.trim() ?? '',
    description: item.description?.trim() ?? '',
  };
  const ofTodo = item instanceof TodoItem && {
    priority: TodoPriority.indexOf(item.priority),
    is_completed: entry.completed,
    list_id: item.listId,
  };
  return {
    ...shown,
    // Friends' calendars know the item by it, before and after the cloud has it.
    uid: item.id,
    category_name: label,
    category_color: color,
    color,
    raw: { ...shown, rss_id: 0, ...ofTodo },
  };
}
