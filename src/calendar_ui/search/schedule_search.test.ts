/*
 * Tests the search state against real services on a test device, whose clock the tests move by
 * hand. Each test stores its items, searches through searchFor() or changes the range and awaits
 * finish(), then compares the rows as plain texts. The state has to be attached before a search
 * and detached before the device is disposed of, which the hooks around each test see to. The
 * table at the end checks the preset ranges by themselves.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { categoryFilterKey } from '../../events/calendars/category_filter.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { Note } from '../../notes/store/note.ts';
import { noteManagerKey } from '../../notes/store/note_manager.ts';
import { todoManagerKey } from '../../todos/changes/todo_manager.ts';
import { calendarPagesKey } from '../page/calendar_pages.ts';
import { buildSearchResultRows, ScheduleSearchState } from './schedule_search.ts';
import { searchRangePresets, searchRangeText } from './search_range.ts';

/**
 * Made anew before each test, so that nothing stored by one test turns up in the results of
 * another.
 */
let device: TestDevice;
let services: Services;
let search: ScheduleSearchState;
let close: () => void;

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice(); // on 18 June 2025
  services = await startServices(device);
  search = new ScheduleSearchState({ services });
  // The listener does nothing, since the tests read the state themselves. What attach() returns is
  // kept for the clean-up.
  close = search.attach(() => {});
});
afterEach(async () => {
  close();
  await device.dispose();
});

/**
 * A function, not a value, because services is replaced before each test.
 */
const events = () => services.get(eventManagerKey);

/** Searches for a text and waits for the answer. */
async function searchFor(text: string): Promise<readonly string[]> {
  search.setText(text);
  // Moves the clock on, so that a search that waits for a pause in typing has begun by the time
  // finish() looks.
  device.clock.advance(220);
  return finish();
}

async function finish(): Promise<readonly string[]> {
  // A search needs both the clock and real turns of the event loop, so each round gives it one of
  // each. The await also lets the test time out if the search never ends.
  while (search.isSearching) {
    device.clock.advance(1);
    await new Promise(setImmediate);
  }
  return shownRows();
}

function shownRows(): readonly string[] {
  // Before the first search there are no results, which gives no rows.
  const { dated = [], undated = [] } = search.results ?? {};
  // An entry gives its title and a heading its date key. The heading above undated entries has no
  // day and becomes 无日期.
  return buildSearchResultRows(dated, undated).map(row =>
    'entry' in row ? row.entry.title : (row.day?.formatDateKey() ?? '无日期'),
  );
}

/**
 * The title is the id as well, so that a test can name a stored event by its title, as
 * saveEvent('会议 C') does. Titles within a test must therefore differ.
 */
function event(title: string, month: number, day: number): CalendarEvent {
  return new CalendarEvent({ id: title, title, start: DateTime.wall(2025, month, day, 9) });
}

test('results stand below their days, today first, and follow changes without a new search', async () => {
  await events().addEventList([event('会议 A', 6, 17), event('会议 B', 6, 20), event('会议 C', 6, 18)]);
  await services.get(todoManagerKey).addTodo(new TodoItem({ title: '准备会议' }));
  // The blanks around the text do not hinder the match. Today is the 18th, so the order is 18,
  // then the coming 20, then the 17th that is over, and last what has no date.
  expect(await searchFor(' 会议 ')).toEqual([
    ...['2025-06-18', '会议 C', '2025-06-20', '会议 B', '2025-06-17', '会议 A'],
    ...['无日期', '准备会议'],
  ]);
  expect(search.searchSummaryText).toBe('4 个结果 · 近6个月 · 含无日期');

  // The new title no longer matches, so the entry has to go together with its heading, which
  // leaves 20 June on top.
  await events().saveEvent('会议 C', stored => stored.copyWith({ title: '散步' }));
  // Tries again until the first row is right, and moves the clock in each try, since the update
  // may be waiting for it.
  await vi.waitFor(() => {
    device.clock.advance(100);
    expect(shownRows()[0]).toBe('2025-06-20');
  });
  expect(search.isSearching).toBe(false);
});

test('a birthday is found long before its day, an appointment when all dates are asked for', async () => {
  const yearly = new RecurrenceRule({ frequency: 'yearly' });
  // The year gives the ages in the titles below: 2025 − 1965 = 60 and 2026 − 1965 = 61.
  const born = new SpecialDateData({ type: 'birthday', originYear: 1965 });
  await events().addEventList([
    event('妈妈', 2, 1).copyWith({ allDay: true, recurrence: yearly, specialData: born }),
    event('爸爸', 6, 1).copyWith({ allDay: true, recurrence: yearly, specialData: born }),
    event('妈妈体检', 12, 20),
    event('陪妈妈散步', 6, 20),
    event('妈妈来过', 6, 10),
  ]);
  const [walk, visit] = [
    ['2025-06-20', '陪妈妈散步'],
    ['2025-06-10', '妈妈来过'],
  ];
  // A birthday that has just been is found as well.
  expect(await searchFor('爸爸')).toEqual(['2026-06-01', '爸爸61岁生日', '2025-06-01', '爸爸60岁生日']);
  // The birthday of 1 February 2025 lies before the searched months, so its next return stands in,
  // after the coming days and before the past ones. The check-up on 20 December is outside them
  // too, but does not repeat and stays out.
  expect(await searchFor('妈妈')).toEqual([...walk, '2026-02-01', '妈妈61岁生日', ...visit]);
  expect(search.searchSummaryText).toBe('3 个结果 · 近6个月 · 含下次重复');
  // The week of Wednesday 18 June holds the 20th but not the 10th. The birthday is gone as well:
  // this preset adds no next return.
  search.selectPreset('thisWeek');
  expect(await finish()).toEqual(walk);

  search.selectPreset('recent6Months');
  expect(await searchFor('体检')).toEqual([]);
  // Offered while the search could still be widened, and null once all dates are searched. The
  // array below awaits the answer first and reads the property afterwards.
  search.searchAllDates?.();
  expect([await finish(), search.searchAllDates]).toEqual([['2025-12-20', '妈妈体检'], null]);
});

test('only over a page that is narrowed to some calendars, others are left out', async () => {
  await events().addEvent(event('会议', 6, 20));
  const singledOut = new Set(['default_category_family']);
  services.get(categoryFilterKey).toggle('default_category_family');
  // Two rows are one heading and one event: the filter alone does not narrow the search.
  expect(await searchFor('会议')).toHaveLength(2);
  // With an open page that is narrowed to the family calendar, the same search leaves the event
  // out and names its calendar among the hidden ones.
  services.get(calendarPagesKey).add({ date: search.today, showDate() {}, returnToday() {}, singledOut });
  expect(await searchFor('会议')).toEqual([]);
  expect(search.results?.hiddenCalendars).toEqual(['默认']);
});

test('of many results the first 200 are shown, notes and todos without a day among them', async () => {
  const daily = new RecurrenceRule({ frequency: 'daily' });
  await events().addEvent(event('喂鱼', 6, 18).copyWith({ recurrence: daily }));
  await services.get(noteManagerKey).createNote(new Note({ title: '喂鱼' }));
  search.selectRange({ start: DateTime.wall(1900), end: DateTime.wall(2100, 12, 31) });
  await searchFor('喂鱼');
  // Counts one feeding a day from 18 June 2025 to the end of 2100. The end is the day after the
  // last: up to 20 June it would be the 21st, and 21 − 18 = 3 days. The note adds the 1 below.
  const days = DateTime.wall(2101).daysSince(DateTime.wall(2025, 6, 18));
  expect(search.searchSummaryText).toBe(
    `${days + 1} 个结果，显示前 200 个 · 1900.1.1 - 2100.12.31 · 含无日期`,
  );
  // The undated note takes one of the 200 places, which leaves 199 for the days.
  expect(search.results?.dated).toHaveLength(199);
});

test('a locked note is found by its title and shows nothing of its text', async () => {
  const note = new Note({ title: '采购单', content: '<p>牛奶</p>', isLock: true });
  await services.get(noteManagerKey).createNote(note);
  // The word is only in the content, so that finding the note by it would give away locked text.
  expect(await searchFor('牛奶')).toEqual([]);
  expect(await searchFor('采购单')).toEqual(['无日期', '采购单']);
  expect(search.results?.undated[0]?.entry.description).toBe('在便签中解锁后查看');
});

test('says that there is nothing only when all has been read, and whether something could not be', async () => {
  // Replaced at once, since a promise runs its executor synchronously. The first value only
  // satisfies the type checker.
  let fail = () => {};
  const reading = new Promise<void>((_, reject) => {
    fail = () => reject(new Error('todos.db'));
  });
  vi.spyOn(services.get(todoManagerKey), 'whenLoaded').mockReturnValueOnce(reading);
  search.setText('会议');
  // Starts the search without moving the clock.
  search.submit();
  await new Promise(setImmediate);
  expect(search.searchSummaryText).toBe('搜索中 · 近6个月');
  fail();
  await finish();
  // A failed read must not look like an empty result, so the summary asks to try again instead of
  // counting 0.
  expect(search.searchSummaryText).toBe('搜索未完成，请稍后重试 · 近6个月');
  await searchFor('会议室');
  expect(search.searchSummaryText).toBe('0 个结果 · 近6个月');
});

// The day is chosen for its edges. Three months back would be 31 February, which runs over into
// March: 31 − 28 = 3, hence 3 March. The week from Monday to Sunday ends in the next month, on 1
// June.
test.each([
  ['recent6Months', '2025.3.3 - 2025.8.31'],
  ['thisWeek', '2025.5.26 - 2025.6.1'],
  ['thisMonth', '2025.5.1 - 2025.5.31'],
  ['recent3Months', '2025.3.3 - 2025.5.31'],
  ['thisYear', '2025.1.1 - 2025.12.31'],
])('on 31 May %s is %s', (id, range) => {
  const preset = searchRangePresets.find(each => each.id === id);
  // An unknown id leaves preset undefined, which fails the comparison instead of passing
  // unnoticed.
  expect(preset && searchRangeText(preset.rangeAround(DateTime.wall(2025, 5, 31)))).toBe(range);
});
