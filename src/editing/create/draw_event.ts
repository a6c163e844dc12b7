import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { itemEditorKey } from '../../events/operations/item_editor.ts';
import type { ShownSpan } from '../../events/range/item_days.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { newEventBlue } from '../../month_grid/by_hand/drawn_days.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { defaultNewItemCategory } from './default_new_item_category.ts';

/**
 * Opens the form for days that were drawn on a calendar. Until it closes, a draft stands on them, which is never stored.
 * Resolves when the draft is there.
 */
export function createAllDayFromRange(
  services: Services,
  { first, last }: { readonly first: DateTime; readonly last: DateTime },
  anchor?: Anchor,
): Promise<void> {
  return createFromRange(services, { start: first, end: last, allDay: true }, anchor);
}

/** Opens the form for hours of a day that were drawn on a calendar. */
export function createTimedFromRange(
  services: Services,
  times: { readonly start: DateTime; readonly end: DateTime },
  anchor?: Anchor,
): Promise<void> {
  return createFromRange(services, { ...times, allDay: false }, anchor);
}

async function createFromRange(services: Services, range: ShownSpan, anchor?: Anchor): Promise<void> {
  const events = services.get(eventManagerKey);
  const draft = new CalendarEvent({
    ...{ ...range, isDraft: true, color: newEventBlue },
    categoryId: defaultNewItemCategory(services.get(appSettingsKey), services.get(calendarAccountManagerKey)),
  });
  await events.addEvent(draft);
  void edit(services, draft, anchor);
}

async function edit(services: Services, { id, categoryId }: CalendarEvent, anchor?: Anchor): Promise<void> {
  try {
    await services.get(itemEditorKey).editViewEntry({ id, categoryId, kind: 'event' }, anchor);
  } finally {
    // The draft goes also when the form could not be shown.
    const events = services.get(eventManagerKey);
    if (events.getEvent(id)?.isDraft) await events.deleteEvent(id, { sync: false });
  }
}
