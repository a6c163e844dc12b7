import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { clockText, monthDayText } from '../../calendar_core/days/date_texts.ts';
import { isUpcoming } from '../../calendar_ui/coming/upcoming_items.ts';
import { courseCategoryId } from '../../courses/lessons_of_days/lesson_item.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { holidayCategoryId, solarTermCategoryId } from '../../events/range/builtin_day_key.ts';
import { daysOfSpan } from '../../events/range/item_days.ts';
import type { PlacedEntry } from '../../events/range/placed_item.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { todoTicksKey } from '../../events/todo_toggle/todo_ticks.ts';
import { recordOfItem } from '../../trackers/data/record_item_source.ts';
import { recordManagerKey } from '../../trackers/data/record_manager.ts';
import type { ComingRows } from './coming_rows.ts';
import { hiddenNote } from './note_rows.ts';
import type { SummaryRow } from './summary_row.ts';
import { todoDisplayTitle } from './todo_rows.ts';

/** How many days the cards look ahead, today included. */
export const upcomingDays = 30;
const agendaDays = 7;

const mostUpcoming = 12;

/** Calendars whose items have cards or pages of their own. */
const otherCategories: ReadonlySet<string> = new Set([
  'default_category_note',
  'default_category_record',
  'private_cycle',
  courseCategoryId,
  holidayCategoryId,
  solarTermCategoryId,
]);

/** The events and todos of today and the next days, without events that are over. */
export function buildAgendaRows(
  services: Services,
  now: DateTime,
  placed: readonly PlacedEntry[],
): ComingRows {
  const ticks = services.get(todoTicksKey);
  const drawnId = idOfDrawnEvent(services);
  const today = now.epochDay;
  const planned = placed
    .filter(({ first, last }) => first < today + agendaDays && last >= today)
    .filter(({ entry }) => isPlanned(entry, drawnId) && !isShownElsewhere(entry));
  const coming = planned.filter(({ entry }) => !isOver(entry, now));
  const isOfToday = ({ first }: PlacedEntry) => first <= today;
  return {
    isTodayOver: planned.some(isOfToday) && !coming.some(isOfToday),
    rows: coming
      .sort((a, b) => compareByTime(a.entry, b.entry))
      .filter(routineOnce())
      .map(({ entry, isRoutine }) => {
        const todo = entry.kind === 'todo' ? ticks.findTodo(entry.id) : null;
        const title = todo ? todoDisplayTitle(todo) : entry.title;
        const line = [timeOf(entry), entry.kind === 'todo' && '待办', entry.location];
        return { ...entryRow(entry, now), title, line: joined(line), isRoutine };
      }),
  };
}

/**
 * Tells for one placed item after the other whether it gets a row. What comes every day gets a single one: three
 * medicines a day would leave no room for the doctor.
 */
function routineOnce(): (placed: PlacedEntry) => boolean {
  const known = new Set<string | undefined>();
  return ({ entry, isRoutine }) => {
    const [seriesId] = entry.id.split('__');
    const isFirst = !isRoutine || !known.has(seriesId);
    known.add(seriesId);
    return isFirst;
  };
}

/** Whether an event is over. An open todo never is. What has no length is over in the minute after it. */
function isOver({ kind, allDay, start, end }: ViewEntry, now: DateTime): boolean {
  return kind === 'event' && !allDay && start.isBefore(now) && !end?.isAfter(now);
}

/**
 * Rows for all that begins today, and for the next items after today: a board may show today elsewhere. Among the later
 * ones, what comes every day gives way.
 */
export function buildUpcomingRows(
  services: Services,
  today: DateTime,
  placed: readonly PlacedEntry[],
): readonly SummaryRow[] {
  const drawnId = idOfDrawnEvent(services);
  const rows = new Map<PlacedEntry, SummaryRow>();
  let laterCount = 0;
  const isFirst = routineOnce();
  const givesWay = ({ first, isRoutine }: PlacedEntry) => Number(isRoutine && first > today.epochDay);
  for (const one of placed.toSorted((a, b) => givesWay(a) - givesWay(b))) {
    if (laterCount === mostUpcoming) break;
    if (!isUpcoming(one, today) || !isPlanned(one.entry, drawnId)) continue;
    const row = isFirst(one) && upcomingRow(services, one.entry, today);
    if (!row) continue;
    rows.set(one, { ...row, isRoutine: one.isRoutine });
    if (one.first > today.epochDay) laterCount++;
  }
  return placed.flatMap(one => rows.get(one) ?? []);
}

/** The row of an item. Null for a locked record, since not even that it exists is for others to see. */
function upcomingRow(services: Services, entry: ViewEntry, today: DateTime): SummaryRow | null {
  const row = { ...entryRow(entry, today), date: entry.start };
  const locked = lockedKindOf(services, entry);
  if (locked === 'record') return null;
  if (locked === 'note') return { ...row, ...hiddenNote };
  return { ...row, line: joined([entry.kind === 'todo' && '待办', timeOf(entry), entry.location]) };
}

/**
 * Tells what a locked item is: such notes and records are not for whoever else sees the screen. Null for all that is
 * open.
 */
export function lockedKindOf(services: Services, { id }: ViewEntry): 'note' | 'record' | null {
  const trackers = services.get(recordManagerKey);
  const record = recordOfItem(trackers, id);
  if (record) return trackers.isLocked(record.name) ? 'record' : null;
  return services.get(agendaItemsKey).otherItem(id)?.lockedText ? 'note' : null;
}

function entryRow(entry: ViewEntry, today: DateTime): SummaryRow {
  const { first, last } = daysOfSpan(entry);
  // What began earlier and still goes on is also 今天.
  const isToday = first <= today.epochDay && last >= today.epochDay;
  return {
    key: entry.id,
    title: entry.title,
    line: '',
    trailing: isToday ? '今天' : monthDayText(entry.start),
    isToday,
    isStarred: false,
    color: entry.color,
    source: { kind: 'entry', entry },
    date: null,
  };
}

/** Whether an item is still to come. What is done is not, and what is just being drawn on the calendar may never be. */
function isPlanned({ id, completed }: ViewEntry, drawnId: string | undefined): boolean {
  return !completed && id !== drawnId;
}

/** Id of the event that the user is drawing on the calendar, at most one at a time. */
export function idOfDrawnEvent(services: Services): string | undefined {
  return services.get(eventManagerKey).events.find(({ isDraft }) => isDraft)?.id;
}

function isShownElsewhere({ categoryId, specialData }: ViewEntry): boolean {
  return otherCategories.has(categoryId) || (specialData !== null && specialData.type !== 'none');
}

/** Sorts by day, and on each day first what lasts all day. */
function compareByTime(a: ViewEntry, b: ViewEntry): number {
  return (
    a.start.daysSince(b.start) || Number(b.allDay) - Number(a.allDay) || a.start.timeOfDay - b.start.timeOfDay
  );
}

function timeOf({ allDay, start }: ViewEntry): string {
  return allDay ? '全天' : clockText(start);
}

function joined(parts: readonly (string | null | false)[]): string {
  return parts
    .map(part => (part || '').trim())
    .filter(Boolean)
    .join(' · ');
}
