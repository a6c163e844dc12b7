import { DateTime } from '../../../base/time/date_time.ts';
import type { WidgetTarget } from '../kinds/widget_content.ts';

/** The link by which the app opens what was pressed on a widget. */
export function widgetTapUrl({ type, id, day, isNew = false }: WidgetTarget): string {
  const query = new URLSearchParams({ type });
  if (isNew) query.set('action', 'create');
  if (id !== undefined) query.set('id', id);
  if (day !== undefined) query.set('date', DateTime.ofEpochDay(day).formatDateKey());
  query.set('homeWidget', '');
  return `cvcalendar://message?${query}`;
}
