import type { Services } from '../../app_state/services.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';

/** The calendars from which the service may choose one for a new event. */
export function calendarCategoriesForAi(services: Services): readonly JsonObject[] {
  return services
    .get(calendarAccountManagerKey)
    .accounts.filter(({ type }) => type === 'local')
    .flatMap(({ calendars }) => calendars)
    .filter(({ isWritable }) => isWritable)
    .map(({ id, name }) => ({ id, name }));
}
