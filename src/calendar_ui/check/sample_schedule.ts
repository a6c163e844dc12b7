/*
 * Builds a second service container whose event manager is a fresh DetachedEvents, so code that is
 * handed this container works on its own events instead of the app's. The other services are
 * passed on as the very objects of the given container, so a change made to one of them shows on
 * both sides.
 */
import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import { type ServiceKey, Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { statutoryDayTableKey } from '../../calendar_core/days/statutory_day_table.ts';
import { recurrenceExpanderKey } from '../../calendar_core/recurrence/recurrence_expander.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { DetachedEvents } from '../../events/store/detached_events.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { textMeasureKey } from '../../ui_common/text_measure/text_measure.ts';
import { itemPanelsKey } from '../panel/item_panels.ts';

/**
 * A service that is not listed here does not reach the new container. eventManagerKey is left out
 * because it gets its own object below.
 */
const shared: readonly ServiceKey<unknown>[] = [
  deviceKey,
  tickerKey,
  appSettingsKey,
  statutoryDayTableKey,
  recurrenceExpanderKey,
  calendarAccountManagerKey,
  presenterKey,
  toastCenterKey,
  itemPanelsKey,
  textMeasureKey,
];

/** All that the check needs, with events that are stored nowhere. */
export function withOwnEvents(services: Services): {
  readonly services: Services;
  /**
   * The same object that the container holds under eventManagerKey, typed as DetachedEvents.
   */
  readonly events: DetachedEvents;
} {
  const events = new DetachedEvents(services.get(calendarAccountManagerKey), services.get(deviceKey).clock);
  const own = new Services().provide(eventManagerKey, events);
  for (const key of shared) {
    // A service that the given container lacks is skipped, and so is lacking in the new one too.
    const found = services.find(key);
    if (found) own.provide(key, found);
  }
  return { services: own, events };
}
