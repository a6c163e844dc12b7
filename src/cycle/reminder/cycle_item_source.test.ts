/*
 * Starts the services on a simulated device, saves one period and follows it through the calendar.
 * The first test checks what views show, where a press leads and how entries follow later changes.
 * The second collects what search, export, reminders and the log give out, and looks for words
 * that would betray the period. Both go through the same start helper, which also switches on
 * display and reminder.
 */
import { format } from 'node:util';
import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { OpenedPages } from '../../app/shell/opened_pages.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { analyzeSchedule } from '../../calendar_ui/check/analyze_schedule.ts';
import { UpcomingItemsState } from '../../calendar_ui/coming/upcoming_items.ts';
import { DayItemsState } from '../../calendar_ui/day/day_items.ts';
import { buildItemMenu } from '../../calendar_ui/items/item_menu.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { canEditOccurrence } from '../../events/operations/calendar_rights.ts';
import type { AgendaFilter } from '../../events/range/agenda_filter.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { itemOpenerKey } from '../../events/range/item_opener.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { notificationManagerKey } from '../../reminders/plan/notification_manager.ts';
import { CyclePeriod } from '../rules/cycle_period.ts';
import { cycleManagerKey } from '../store/cycle_manager.ts';

const january = (day: number) => DateTime.wall(2027, 1, day);
const march = DateTime.wall(2027, 3, 31);

/** A period from 1 to 5 January with all that can be shown of it. */
async function start(pages = new OpenedPages()) {
  // The clock stands on 10 January, so the period of 1 to 5 January is already over and the next
  // one lies ahead.
  const device = await createTestDevice({ now: january(10) });
  const services = await startServices(device, {}, pages);
  const cycles = services.get(cycleManagerKey);
  await cycles.savePeriod(new CyclePeriod({ start: january(1), end: january(5), notes: '头疼' }));
  await cycles.saveReminderSettings({ show: true, reminders: true });
  return { device, services, cycles };
}

/**
 * Keeps entries with 经期 in the title, which recorded and expected periods share, and writes each
 * as title, first day and last day. The order is the one the agenda gives.
 */
function shown(services: Services, filter: AgendaFilter): string[] {
  return services
    .get(agendaItemsKey)
    .viewEntriesOfRange(january(1), march, filter)
    .filter(({ title }) => title.includes('经期'))
    .map(({ title, start, end }) => `${title} ${start.formatDateKey()} ${end?.formatDateKey()}`);
}

test('views show what was and what is expected, and lead to the page of the day that was pressed', async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  const pages = new OpenedPages(['cycle']);
  const { device, services, cycles } = await start(pages);
  // Disposes of the device when the test ends, also when an expectation fails.
  await using _ = device;
  // The forecast steps on by 28 days from 1 January, to 29 January, 26 February and 26 March. Each
  // expected period lasts five days, both ends included, as 29 January to 2 February does.
  expect(shown(services, { isView: true })).toEqual([
    '已记录经期 2027-01-01 2027-01-05',
    '预计经期 2027-01-29 2027-02-02',
    '预计经期 2027-02-26 2027-03-02',
    '预计经期 2027-03-26 2027-03-30',
  ]);
  // The items carry the category private_cycle, so a view narrowed to another category leaves them
  // out.
  expect(shown(services, { isView: true, categoryIds: new Set(['default_category_work']) })).toEqual([]);

  // Sixty days from 10 January end before mid-March, so the expected periods of 29 January and 26
  // February are in and that of 26 March is not.
  const coming = new UpcomingItemsState({ services, dayCount: 60 }).entries;
  expect(coming.filter(({ title }) => title === '预计经期')).toHaveLength(2);

  const day = new DayItemsState({ services, date: january(3) });
  const [entry] = day.entries.filter(({ title }) => title === '已记录经期');
  if (!entry) return expect.fail();
  expect(buildItemMenu(services, entry)).toEqual([[{ action: 'openPage', label: '查看生理周期' }]]);
  expect(canEditOccurrence(services.get(calendarAccountManagerKey), entry)).toBe(false);
  // The pressed day is 3 January while the item starts on the 1st, so the check on the page's
  // input shows that the pressed day wins.
  services.get(itemOpenerKey).openItem(entry, undefined, january(3));
  expect(pages.top).toMatchObject({ name: 'cycle', input: january(3) });

  await cycles.saveDayRecord(january(3), { flowLevel: 3, painLevel: 0, symptoms: [], notes: '' });
  // toContain compares by identity. A day record changes neither end of the period, so the source
  // has to hand out the very same object again.
  expect(day.entries).toContain(entry);
  // This period has no end, so it is shown up to the current day: with the clock moved to 12
  // January it runs from the 9th to the 12th.
  await cycles.savePeriod(new CyclePeriod({ start: january(9) }));
  device.clock.instant = january(12).instant;
  expect(shown(services, { isView: true })[1]).toBe('已记录经期 2027-01-09 2027-01-12');
  await cycles.saveReminderSettings({ show: false });
  expect(shown(services, { isView: true })).toEqual([]);
});

test('nobody learns of it elsewhere', async () => {
  // Gathers the output of the five console methods. format writes the parts as the console would,
  // so objects passed to a log call are searched as text too.
  const log: string[] = [];
  for (const name of ['log', 'info', 'debug', 'warn', 'error'] as const) {
    vi.spyOn(console, name).mockImplementation((...parts) => log.push(format(...parts)));
  }
  const { device, services } = await start();
  await using _ = device;
  await services.get(notificationManagerKey).rebuildLocalReminders();
  // Twenty days lead from 10 to 30 January, past the moment at which the reminder is due.
  device.clock.advance(20 * 86_400_000);
  const agenda = services.get(agendaItemsKey);
  const events = services.get(eventManagerKey);
  const search = (query: string) => agenda.viewEntriesOfRange(january(1), march, { query, isView: true });
  const places: Readonly<Record<string, unknown>> = {
    'a search for periods': search('经期'),
    'a search for notes': search('头疼'),
    'the schedule check': await analyzeSchedule(services, events.events, { start: january(1), end: march }),
    'all that can be exported': [
      events.events,
      agenda.buildAgendaItems(january(1), march, { showHidden: true }),
    ],
    'the days of a year': [...agenda.markedDays(january(1), january(31), { isView: true })],
    'the list of reminders': (await device.reminders.readPlan())?.reminders.map(
      ({ title, body }) => title + body,
    ),
    'what has rung': device.ringer.rung.map(({ reminder }) => reminder.title + reminder.body),
    'the log': log,
  };
  // Keeps the names of the places that give something away, so a failure says where it happened.
  // The pattern ignores case and also catches ids and categories with cycle in them.
  const telling = Object.entries(places).filter(([, told]) =>
    /经期|周期|头疼|cycle/i.test(JSON.stringify(told)),
  );
  expect(telling).toEqual([]);
  // Proves that the reminder did ring. Otherwise the search through what has rung would pass on an
  // empty list.
  expect(device.ringer.rung).toHaveLength(1);
});
