import type { Changes } from '../../base/record/record_fields.ts';
import type { CalendarItem, ItemFields } from '../model/calendar_item.ts';
import type { SeriesItem } from '../series/series_item.ts';

/** Fields that change together: two of them from different sides could give an item that ends before it starts. */
export const fieldsChangedTogether: ReadonlySet<string> = new Set<keyof ItemFields>([
  'start',
  'startTimezone',
  'startTimezoneDefinition',
  'end',
  'endTimezone',
  'endTimezoneDefinition',
  'allDay',
  'recurrence',
  'specialData',
]);

/** What the user has changed in a form since it was opened. All else may have changed elsewhere meanwhile, and stays. */
export function editedFields<Item extends CalendarItem>(opened: Item, edited: Item): Changes<Item> {
  const before = new Map(Object.entries(opened));
  const fields = Object.entries(edited);
  const changed = new Set(
    fields.flatMap(([name, value]) => (formOf(value) === formOf(before.get(name)) ? [] : name)),
  );
  const areDatesChanged = [...changed].some(name => fieldsChangedTogether.has(name));
  return Object.fromEntries(
    fields.filter(([name]) => changed.has(name) || (areDatesChanged && fieldsChangedTogether.has(name))),
  ) as Changes<Item>;
}

export function hasEdits<Item extends CalendarItem>(opened: Item, edited: Item): boolean {
  return Object.keys(editedFields(opened, edited)).length > 0;
}

/**
 * The stored item with what the user has edited. A series that was ended meanwhile stays so when only its days are
 * moved.
 */
export function withEdits<Item extends SeriesItem<Item>>(stored: Item, opened: Item, edited: Item): Item {
  const changes = editedFields(opened, edited);
  const [rule, old, now] = [changes.recurrence, opened.recurrence, stored.recurrence];
  const keepsEnd = rule && old && now && rule.count === old.count && formOf(rule.until) === formOf(old.until);
  const recurrence = keepsEnd ? rule.copyWith({ until: now.until, count: now.count }) : rule;
  return stored.copyWith({ ...changes, recurrence });
}

/** Forms know no difference between nothing and an empty text or list. */
function formOf(value: unknown): string {
  const isEmpty = Array.isArray(value) && value.length === 0;
  return JSON.stringify(isEmpty ? null : value || null);
}
