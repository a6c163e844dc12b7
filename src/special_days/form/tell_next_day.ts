import type { Services } from '../../app_state/services.ts';
import { tellWhereHidden } from '../../events/operations/tell_where_hidden.ts';
import { findSpecialDay } from '../events/find_special_days.ts';
import type { SpecialDayFormState } from './special_day_form.ts';

/** Says when a special day is next, after it was saved where that day cannot be seen. */
export function tellNextDay(services: Services, { event }: SpecialDayFormState): void {
  const { item, nextDate: start } = (event && findSpecialDay(services, event.id)) ?? {};
  if (!item) return;
  tellWhereHidden(services, { title: item.title, categoryId: item.categoryId, start, allDay: true });
}
