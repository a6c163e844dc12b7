import type { SpecialEventType } from '../../app_state/enumerations.ts';
import type { Services } from '../../app_state/services.ts';
import { noUsageEvents, type UsageParameters, usageEventsKey } from '../../app_state/usage_events.ts';
import { TodoItem } from '../model/todo_item.ts';
import type { AgendaItem } from '../range/item_source.ts';

type ShareItemType = 'todo' | 'event' | Exclude<SpecialEventType, 'none'>;

const types: readonly ShareItemType[] = ['todo', 'event', 'birthday', 'anniversary', 'countdown'];

export function shareItemType(item: AgendaItem): ShareItemType {
  if (item instanceof TodoItem) return 'todo';
  const type = item.specialData?.type ?? 'none';
  return type === 'none' ? 'event' : type;
}

/** Counts what is done around sharing, and of what kind the items are. */
export function reportShareAction(
  services: Services,
  action: string,
  items: readonly AgendaItem[],
  parameters: UsageParameters = {},
): void {
  const kinds = items.map(shareItemType);
  const counts = types.map(type => [`${type}_count`, kinds.filter(kind => kind === type).length]);
  (services.find(usageEventsKey) ?? noUsageEvents).record('calendar_share', {
    action,
    item_count: items.length,
    item_types: [...new Set(kinds)].sort().join(),
    ...Object.fromEntries(counts),
    with_reminder_count: items.filter(({ reminders }) => reminders?.length).length,
    all_day_count: items.filter(({ allDay }) => allDay).length,
    ...parameters,
  });
}
