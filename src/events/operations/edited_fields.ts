import type { Changes } from '../../base/record/record_fields.ts';
import type { CalendarItem, ItemFields } from '../model/calendar_item.ts';

/** Two of them from different sides could give an item that ends before it starts. */
export const dateFields: ReadonlySet<string> = new Set<keyof ItemFields>([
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
  const areDatesChanged = [...changed].some(name => dateFields.has(name));
  return Object.fromEntries(
    fields.filter(([name]) => changed.has(name) || (areDatesChanged && dateFields.has(name))),
  ) as Changes<Item>;
}

/** Forms know no difference between nothing and an empty text or list. */
function formOf(value: unknown): string {
  const isEmpty = Array.isArray(value) && value.length === 0;
  return JSON.stringify(isEmpty ? null : value || null);
}
