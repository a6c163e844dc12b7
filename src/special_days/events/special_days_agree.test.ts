import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { specialDateInYear } from '../../calendar_core/recurrence/special_date_in_year.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { seriesNeedsOf } from '../../events/operations/series_needs.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { EventItemSource } from '../../events/range/event_item_source.ts';
import { deleteFromEventSeries } from '../../events/series/edit_event_series.ts';
import { AnniversaryMilestones, milestoneDays } from '../../events/special_days/anniversary_milestones.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { itemReminders } from '../../reminders/plan/item_reminders.ts';
import { newSpecialDay, usualDayReminders } from '../form/special_day_event.ts';
import { findSpecialDay, specialDaysOf } from './find_special_days.ts';

const firstDay = DateTime.wall(2026, 12, 30);
const yearCount = 20;

let device: TestDevice;
let services: Services;
beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice({ now: firstDay });
  services = await startServices(device);
});
afterEach(() => device.dispose());

/** Birthdays and anniversaries of all kinds, of which some years are cancelled and some series have an end. */
function manySpecialDays(): readonly CalendarEvent[] {
  let seed = 11;
  const below = (limit: number) => {
    seed = (seed * 48_271) % 2_147_483_647;
    return seed % limit;
  };
  const pick = <T>(values: readonly T[]): T => values[below(values.length)] as T;
  const dates = [
    () => ({ month: 1 + below(12), day: 1 + below(28), isLunar: false, isLeapMonth: false }),
    () => ({ month: 2, day: 29, isLunar: false, isLeapMonth: false }),
    () => ({ month: 1 + below(12), day: 1 + below(30), isLunar: true, isLeapMonth: false }),
    () => ({ month: 12, day: 30, isLunar: true, isLeapMonth: false }),
    () => ({ month: 2 + below(9), day: 1 + below(30), isLunar: true, isLeapMonth: true }),
  ];
  const events: CalendarEvent[] = [];
  while (events.length < 500) {
    const kind = below(2) === 0 ? 'birthday' : 'anniversary';
    const year = kind === 'birthday' && below(3) === 0 ? 0 : 1940 + below(86);
    const date = { year, ...pick(dates)() };
    const milestones = new AnniversaryMilestones({
      enabled: below(2) === 0,
      includeStart: below(2) === 0,
      nodes: [milestoneDays(1 + below(30_000), ''), milestoneDays(1 + below(30_000), '')],
    });
    const name = `${events.length}`;
    const event = newSpecialDay(kind, { name, date, milestones, reminders: usualDayReminders }, firstDay);
    // Dates that do not exist make no event: not every year has the leap month or the 29 February.
    if (event) events.push(event.copyWith({ id: name }));
  }
  return events;
}

/** The days on which the calendar shows each special day, in the years from the first day on. */
function daysOnCalendar(): Map<string, DateTime[]> {
  const days = new Map<string, DateTime[]>();
  for (let year = 0; year < yearCount + 6; year++) {
    const first = firstDay.addDays(366 * year);
    const items = services.get(agendaItemsKey).buildAgendaItems(first, first.addDays(365));
    for (const { id, start, specialData } of items) {
      const [seriesId = id] = id.split('__');
      if (start && specialData) days.set(seriesId, [...(days.get(seriesId) ?? []), start]);
    }
  }
  for (const list of days.values()) list.sort((a, b) => a.epochDay - b.epochDay);
  return days;
}

/** Stores all events. Some then lose a year, others all from a later year on. */
async function storeAll(events: readonly CalendarEvent[]): Promise<void> {
  const store = services.get(eventManagerKey);
  await store.addEventList(events);
  await store.change(edit => {
    for (const [index, { id: seriesId, specialData, start }] of events.entries()) {
      const scope = index % 4 === 0 ? 'single' : index % 19 === 0 ? 'future' : null;
      const date = specialData && start && specialDateInYear(specialData, start, 2027 + (index % 7));
      if (scope && date) deleteFromEventSeries(edit, seriesNeedsOf(services), { seriesId, date, scope });
    }
  });
}

/** When each special day rings next, as the plan of the reminders has it. */
function nextRings(now: number): Map<string, number> {
  const events = new EventItemSource(services.get(eventManagerKey));
  const source = itemReminders(services, {
    kind: 'event',
    items: () => events.items,
    async whenLoaded() {},
  });
  const rings = new Map<string, number>();
  for (const thing of source.things()) {
    const [id = ''] = thing.id.split('__');
    const times = source.remindersOf(thing, { now, until: now + 366 * 86_400_000 }).map(({ time }) => time);
    rings.set(id, Math.min(rings.get(id) ?? Number.POSITIVE_INFINITY, ...times));
  }
  return rings;
}

test('list, detail, calendar and reminders know the same next day of everything, for 20 years', async () => {
  const events = manySpecialDays();
  await storeAll(events);
  const calendar = daysOnCalendar();
  const faults: string[] = [];
  let compared = 0;
  for (let today = firstDay; today.year < firstDay.year + yearCount; today = today.addDays(197)) {
    device.clock.instant = today.instant;
    const cards = [...specialDaysOf(services, 'birthday'), ...specialDaysOf(services, 'anniversary')];
    const listed = new Map(cards.map(({ item, nextDate }) => [item.id, nextDate]));
    const rings = nextRings(today.instant);
    for (const { id, title } of events) {
      const shown = calendar.get(id)?.find(day => !day.isBefore(today));
      const hero = findSpecialDay(services, id)?.hero;
      const days = {
        list: listed.get(id)?.epochDay,
        detail: hero === undefined ? undefined : today.epochDay + (typeof hero === 'number' ? hero : 0),
      };
      if (shown) compared++;
      if (days.list !== shown?.epochDay || days.detail !== shown?.epochDay) faults.push(`${today} ${title}`);
      const isSoon = shown && shown.daysSince(today) < 365;
      if (isSoon && rings.get(id) !== shown.with({ hour: 9 }).instant) faults.push(`${today} ${title} rings`);
    }
  }
  expect(compared).toBeGreaterThan(15_000);
  expect(faults).toEqual([]);
});
