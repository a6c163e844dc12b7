/** What identifies an item in any list. */
export interface ItemIdentity {
  readonly categoryId: string;
  readonly id: string;
  readonly title: string;
}

export const holidayCategoryId = 'default_category_holiday';
export const solarTermCategoryId = 'default_category_solar_term';

/**
 * The key of a festival or solar term, the same in every year: what the user sets for one year holds for all. Null for
 * other items.
 */
export function builtinDayKey({ categoryId, id, title }: ItemIdentity): string | null {
  if (categoryId === solarTermCategoryId) return title === '' ? null : `solar_term:${title}`;
  if (categoryId !== holidayCategoryId) return null;
  const number = holidayNumber(id);
  return number === undefined ? null : `holiday:${number}`;
}

/** The number of the festival to which an item of the calendar belongs. */
export function holidayNumber(itemId: string): number | undefined {
  // A lunar festival may come twice in a year: the second one has a number of its own at the end.
  const number = /^holiday_(\d+)_\d{4}(_\d+)?$/.exec(itemId)?.[1];
  return number === undefined ? undefined : Number(number);
}

export function isBuiltinDayItem(item: ItemIdentity): boolean {
  return builtinDayKey(item) !== null;
}
