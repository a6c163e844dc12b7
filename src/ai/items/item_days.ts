import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';
import { groupBy } from '../../calendar_ui/check/schedule_analysis.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import { priorityColor, type ViewEntry } from '../../events/range/view_entry.ts';
import { describeRecurrenceRule } from '../../events/texts/repeat_text.ts';
import { priorityLabels } from '../../todos/store/priority_labels.ts';
import { todoTagManagerKey } from '../../todos/store/todo_tag_manager.ts';
import type { Color } from '../../ui_common/look/color.ts';

interface Badge {
  readonly text: string;
  readonly color?: Color;
}

export interface ListedItem {
  readonly entry: ViewEntry;
  /** Shown in place of the time, for an item without a date. */
  readonly kindLabel?: string | undefined;
  /** Labels for repeat, priority and tags. */
  readonly badges: readonly Badge[];
  /** For a new item, all else that will be stored. */
  readonly details: readonly string[];
}

export interface ItemDay {
  /** Empty where all items have no date. */
  readonly title: string;
  readonly rows: readonly ListedItem[];
}

const undated = '无日期';

/** Groups items by day, the earliest first and those without a date last. Within a day they stay in their order. */
export function itemDays(
  services: Services,
  items: readonly AgendaItem[],
  repeatTextOf = describeRepeat,
  detailsOf: (item: AgendaItem) => readonly string[] = () => [],
): readonly ItemDay[] {
  const days = groupBy(items, item => item.deviceStart()?.formatDateKey() ?? undated);
  return [...days.keys()].sort().map(key => ({
    title: key === undated && days.size === 1 ? '' : titleOf(key),
    rows: (days.get(key) ?? []).map(item => ({
      ...rowOf(services, item, repeatTextOf(item)),
      details: detailsOf(item),
    })),
  }));
}

function titleOf(key: string): string {
  const day = DateTime.parse(key);
  return day ? `${key} ${weekdayLabel(day.weekday, '星期')}` : key;
}

function describeRepeat(item: AgendaItem): string | null {
  return item.recurrence && describeRecurrenceRule(item.recurrence, item);
}

function rowOf(services: Services, item: AgendaItem, repeatText: string | null): Omit<ListedItem, 'details'> {
  const agenda = services.get(agendaItemsKey);
  const badges = [
    ...(repeatText ? [{ text: repeatText }] : []),
    ...(item instanceof TodoItem ? todoBadges(services, item) : []),
  ];
  if (item.start || !(item instanceof TodoItem)) return { entry: agenda.toViewEntry(item), badges };
  const shown = item.copyWith({ allDay: true, start: services.get(deviceKey).clock.today });
  return { entry: agenda.toViewEntry(shown), kindLabel: '未计划', badges };
}

function todoBadges(services: Services, { priority, tagIds }: TodoItem): readonly Badge[] {
  const tags = services.get(todoTagManagerKey);
  const label = priority === 'none' ? undefined : new Map(priorityLabels).get(priority);
  return [
    ...(label ? [{ text: label, color: priorityColor(priority) }] : []),
    ...tagIds.flatMap(id => tags.findTag(id) ?? []).map(({ name, color }) => ({ text: name, color })),
  ];
}
