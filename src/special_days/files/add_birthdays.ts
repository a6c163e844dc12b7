import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { inTurns } from '../../base/async/in_turns.ts';
import { lastingId } from '../../base/csv/lasting_id.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { familyOf } from '../../events/series/series_family.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { specialDaysOf } from '../events/find_special_days.ts';
import { newSpecialDay } from '../form/special_day_event.ts';
import {
  type BirthdayCsvRow,
  birthdayCalendarWord,
  birthdayCsvRowOfEvent,
  formatBirthdayCsvDate,
} from './birthday_csv.ts';

export interface AddedBirthdays {
  readonly added: number;
  readonly duplicates: number;
  readonly invalid: number;
}

/**
 * Adds the birthdays of a file, all of them or none. Those that are listed already are not added again, also when they
 * were changed since the same file was read before. One that was ended returns again. Equal rows of a file are several
 * people.
 */
export async function addBirthdays(
  services: Services,
  rows: readonly BirthdayCsvRow[],
): Promise<AddedBirthdays> {
  const events = services.get(eventManagerKey);
  const { today } = services.get(deviceKey).clock;
  const keyOf = (event: CalendarEvent) => {
    const row = birthdayCsvRowOfEvent(event, today.year);
    return row && textOf(row);
  };
  const birthdays = (await withLastingIds(rows)).flatMap(({ id, row: { name, ...date } }) => {
    const event = newSpecialDay('birthday', { name, date }, today)?.copyWith({ id });
    const key = event && keyOf(event);
    return event && key ? { event, key } : [];
  });
  const ids = new Set(birthdays.map(({ event }) => event.id));
  return events.change(async edit => {
    const listed = new Set(specialDaysOf(services, 'birthday').map(({ item }) => familyOf(item.id)));
    const others = new Map<string, number>();
    const ended = new Map<string, string>();
    await inTurns(events.events, event => {
      const key = ids.has(event.id) ? null : keyOf(event);
      if (!key) return;
      if (listed.has(familyOf(event.id))) others.set(key, (others.get(key) ?? 0) + 1);
      else ended.set(key, event.id);
    });
    let added = 0;
    await inTurns(birthdays, ({ event, key }) => {
      const isStored = edit.getEvent(event.id) !== null;
      if (isStored && listed.has(familyOf(event.id))) return;
      const same = others.get(key) ?? 0;
      others.set(key, same - 1);
      if (same > 0) return;
      const endedId = isStored ? event.id : ended.get(key);
      ended.delete(key);
      if (endedId) edit.saveEvent(endedId, withoutEnd);
      else edit.addEvent(event);
      added++;
    });
    return { added, duplicates: birthdays.length - added, invalid: rows.length - birthdays.length };
  });
}

function withoutEnd(event: CalendarEvent): CalendarEvent {
  return event.copyWith({ recurrence: event.recurrence?.copyWith({ until: null, count: null }) });
}

/**
 * What two birthdays have in common when they are the same. The mark of a leap month does not count, since files of
 * other programs have none.
 */
function textOf(row: BirthdayCsvRow): string {
  return [row.name, formatBirthdayCsvDate(row), birthdayCalendarWord(row)].join();
}

function withLastingIds(rows: readonly BirthdayCsvRow[]) {
  const seen = new Map<string, number>();
  return Promise.all(
    rows.map(async row => {
      const text = textOf(row);
      const place = seen.get(text) ?? 0;
      seen.set(text, place + 1);
      return { row, id: await lastingId(`birthday ${place} ${text}`) };
    }),
  );
}
