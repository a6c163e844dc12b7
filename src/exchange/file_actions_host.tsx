import { useContext, useLayoutEffect } from 'react';
import type { Services } from '../app_state/services.ts';
import { type CalendarActions, calendarActionsKey } from '../events/calendars/calendar_actions.ts';
import { ServicesContext } from '../ui_common/state/services_context.tsx';

const fetchImport = () => import('./import/import_file.tsx');

/** What the menus of calendars offer for files. */
const fileActions = (services: Services): CalendarActions => ({
  importFromFile: async () => (await fetchImport()).pickAndImportFile(services, { from: 'sidebar' }),
  importInto: async ({ id }) =>
    (await fetchImport()).pickAndImportFile(services, { from: 'calendarMenu', categoryId: id }),
  exportCalendar: async category =>
    (await import('./export/export_calendar.tsx')).exportCalendar(services, category),
});

/** Adds these actions to the menus. It stands once, on the home page. */
export function FileActionsHost() {
  const services = useContext(ServicesContext);
  useLayoutEffect(() => {
    Object.assign(services.get(calendarActionsKey), fileActions(services));
  }, [services]);
  return null;
}
