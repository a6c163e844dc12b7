import {
  defaultAccountId,
  defaultCategoryId,
  isBuiltInAccountId,
} from '../../src/events/calendars/built_in_calendars.ts';
import { calendarAccountManagerKey } from '../../src/events/calendars/calendar_account_manager.ts';
import { CalendarCategory } from '../../src/events/calendars/calendar_category.ts';
import { calendarDeleter } from '../../src/events/calendars/calendar_deleter.ts';
import { CalendarEvent } from '../../src/events/model/calendar_event.ts';
import { eventManagerKey } from '../../src/events/store/event_manager.ts';
import type { CloudDevice } from './cloud_device.ts';
import type { RandomChange, RandomWork } from './random_work.ts';

export const stays = 'stays';

/** Works on calendars, those that came with the app among them, and on events in them. */
export const randomCalendars: RandomWork = { changes: changesOfCalendars, shownOn: calendarsOn };

/** What a user may do with calendars now. `value` is the id and name of whatever is new. */
function changesOfCalendars(
  { services, device }: CloudDevice,
  value: string,
  pick: <T>(choices: readonly T[]) => T | undefined,
): readonly RandomChange[] {
  const calendars = services.get(calendarAccountManagerKey);
  const events = services.get(eventManagerKey);
  const own = calendars.findAccount(defaultAccountId)?.calendars ?? [];
  const cloud = calendars.allCalendarCategories.filter(({ accountId }) => isBuiltInAccountId(accountId));
  const calendar = pick([...own, ...own, ...cloud]);
  const home = pick(own);
  const gone = pick(own.filter(({ isDeletable }) => isDeletable));
  // An event that was made in the default calendar stays there, and must never get lost.
  const event = pick(events.events.filter(({ location }) => location !== stays));
  const changes: RandomChange[] = [
    {
      text: `adds the calendar ${value}`,
      run: () =>
        calendars.addCategory(new CalendarCategory({ id: value, name: value, accountId: defaultAccountId })),
      created: value,
    },
  ];
  if (calendar) {
    const change = (changed: (stored: CalendarCategory) => CalendarCategory) => () => {
      // Nobody is so quick as to change a calendar in the moment in which the app makes it.
      device.clock.advance(1);
      return calendars.updateCategoriesAndSync([calendar], changed);
    };
    changes.push(
      {
        text: `renames the calendar ${calendar.id} to ${value}`,
        run: change(stored => stored.copyWith({ name: value })),
      },
      {
        text: `shows or hides the calendar ${calendar.id}`,
        run: change(stored => stored.copyWith({ isEnabled: !stored.isEnabled })),
      },
    );
  }
  if (gone) {
    changes.push({
      text: `deletes the calendar ${gone.id}`,
      run: () => calendarDeleter(services).deleteCalendarCategory(gone.id),
      deleted: [gone.id, ...events.eventsOfCategory(gone.id).map(({ id }) => id)],
    });
  }
  if (home) {
    const isSafe = home.id === defaultCategoryId;
    const location = isSafe ? stays : null;
    const added = new CalendarEvent({ id: value, title: value, categoryId: home.id, location });
    const addition = {
      text: `adds the event ${value} to ${home.id}`,
      run: () => events.addEvent(added),
      ...(isSafe && { created: value }),
    };
    changes.push(addition, addition);
  }
  if (event && home) {
    changes.push({
      text: `moves the event ${event.id} to ${home.id}`,
      run: () => events.saveEvent(event.id, stored => stored.copyWith({ categoryId: home.id })),
    });
  }
  return changes;
}

/** All calendars, and the events in them. */
function calendarsOn({ services }: CloudDevice): readonly string[] {
  const calendars = services.get(calendarAccountManagerKey);
  return [
    ...calendars.allCalendarCategories.map(
      ({ id, name, color, isEnabled }) => `calendar ${id}: ${name} ${color} ${isEnabled}`,
    ),
    ...services.get(eventManagerKey).events.map(({ id, title, categoryId }) => {
      const home = calendars.findCalendarCategory(categoryId)?.id ?? 'nothing';
      return `event ${id}: ${title} in ${home}`;
    }),
  ];
}
