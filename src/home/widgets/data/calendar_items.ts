import { appSettingsKey } from '../../../app_state/settings/app_settings.ts';
import { DateTime } from '../../../base/time/date_time.ts';
import { clockText, monthDayText } from '../../../calendar_core/days/date_texts.ts';
import { nearDayWord } from '../../../calendar_core/days/relative_day_word.ts';
import { weekdayLabel } from '../../../calendar_core/days/weeks.ts';
import { isAboveHours, pieceOn } from '../../../calendar_ui/time_grid/timed_tiles.ts';
import { agendaItemsKey } from '../../../events/range/agenda_items.ts';
import { daysOfSpan, monthDaysOfSpan } from '../../../events/range/item_days.ts';
import type { ViewEntry } from '../../../events/range/view_entry.ts';
import { isItemEnded } from '../../../month_grid/bars/month_bars.ts';
import { monthGeometry } from '../../../month_grid/month_geometry.ts';
import { idOfDrawnEvent, lockedKindOf } from '../../rows/agenda_rows.ts';
import { hiddenNote } from '../../rows/note_rows.ts';
import type { WidgetItem, WidgetSpan, WidgetTimedItem, WidgetUpcomingItem } from '../kinds/widget_content.ts';
import { pressingTodos } from './open_todos.ts';
import type { WidgetDataInput } from './widget_data_input.ts';

const plainColor = 0xff2b98f0;

/** The items on these days, both included. Locked ones are left out or nameless, since anybody may see the desktop. */
export function shownEntries({ services }: WidgetDataInput, first: DateTime, last: DateTime) {
  const drawnId = idOfDrawnEvent(services);
  return services
    .get(agendaItemsKey)
    .viewEntriesOfRange(first, last)
    .flatMap(entry => {
      const locked = lockedKindOf(services, entry);
      if (locked === 'record' || entry.id === drawnId || entry.storedTitle.trim() === '') return [];
      return locked === 'note' ? { ...entry, title: hiddenNote.title } : entry;
    })
    .sort(byTimeFrom(first.epochDay));
}

/** Sorts by day, and on each day first what lasts all day. What began before the first day counts to it. */
function byTimeFrom(firstDay: number) {
  const dayOf = ({ start }: ViewEntry) => Math.max(start.epochDay, firstDay);
  return (a: ViewEntry, b: ViewEntry) =>
    dayOf(a) - dayOf(b) || Number(b.allDay) - Number(a.allDay) || a.start.compareTo(b.start);
}

function itemOn(input: WidgetDataInput, entry: ViewEntry, day: number): WidgetItem {
  const { id, kind, title, color, start } = entry;
  return {
    key: id,
    title,
    time: timeOn(entry, day),
    color: color ?? plainColor,
    target: { type: kind, id, day: start.epochDay },
    isDimmed: isDimmed(input, entry),
  };
}

function isDimmed({ services, now }: WidgetDataInput, entry: ViewEntry): boolean {
  return entry.completed || (services.get(appSettingsKey).dimExpiredEvents && isItemEnded(entry, now));
}

/** The time of an item on a day: 09:30, and 至02:00 on the last day of what goes on over midnight. */
function timeOn({ allDay, start, end }: ViewEntry, day: number): string {
  if (!allDay && start.epochDay === day) return clockText(start);
  return !allDay && end?.epochDay === day ? `至${clockText(end)}` : '全天';
}

/** More items than anybody turns to on a widget, which draws them all. */
const mostUpcoming = 200;

/** The items of 近期事件. */
export function upcomingItems(input: WidgetDataInput): readonly WidgetUpcomingItem[] {
  const { services, now, size } = input;
  const { upcomingWidgetDays, widgetHideEndedItems } = services.get(appSettingsKey);
  const hidesEnded = widgetHideEndedItems && (size === 'small' || size === 'medium');
  return shownEntries(input, now.date, now.date.addDays(upcomingWidgetDays - 1))
    .filter(entry => !entry.completed && !(hidesEnded && isItemEnded(entry, now)))
    .slice(0, mostUpcoming)
    .map(entry => {
      const day = Math.max(entry.start.epochDay, now.epochDay);
      return { ...itemOn(input, entry, day), dayLabel: dayLabel(DateTime.ofEpochDay(day), now) };
    });
}

/** A day in short: 今天, 周五, and from the seventh day on 6月12日. */
function dayLabel(day: DateTime, today: DateTime): string {
  const days = day.daysSince(today);
  return nearDayWord(days) ?? (days < 7 ? weekdayLabel(day.weekday, '周') : monthDayText(day));
}

/** All that there is to do today, with pressing todos of other days or of none. */
export function itemsOfToday(input: WidgetDataInput): readonly WidgetItem[] {
  return itemsOfDays(input, 1)[0] ?? [];
}

/** The items of each day, from today on. */
export function itemsOfDays(input: WidgetDataInput, count: number): readonly (readonly WidgetItem[])[] {
  const today = input.now.date;
  const entries = shownEntries(input, today, today.addDays(count - 1));
  return Array.from({ length: count }, (_, place) => {
    const day = today.epochDay + place;
    const ofDay = entries
      .filter(entry => covers(entry, day))
      .sort(byTimeFrom(day))
      .map(entry => itemOn(input, entry, day));
    return place === 0 ? [...ofDay, ...pressingTodos(input, ofDay)] : ofDay;
  });
}

function covers(entry: ViewEntry, day: number): boolean {
  const { first, last } = daysOfSpan(entry);
  return first <= day && day <= last;
}

/** The items of 整月日程, for all days that the grids of the last, the present and the next month show. */
export function spansOfMonths(input: WidgetDataInput): readonly WidgetSpan[] {
  const { services, now } = input;
  const { weekStart } = services.get(appSettingsKey);
  const month = now.date.with({ day: 1 });
  const { firstDay } = monthGeometry(month.with({ month: month.month - 1 }), weekStart);
  const next = monthGeometry(month.with({ month: month.month + 1 }), weekStart);
  const lastDay = next.firstDay.addDays(7 * next.rowCount - 1);
  return shownEntries(input, firstDay, lastDay).map(entry => spanOf(input, entry));
}

/** The spans by their entries. Three months may have thousands, of which one changes at a time. */
const knownSpans = new WeakMap<ViewEntry, WidgetSpan>();

function spanOf(input: WidgetDataInput, entry: ViewEntry): WidgetSpan {
  const known = knownSpans.get(entry);
  if (known?.isDimmed === isDimmed(input, entry)) return known;
  const { first, last } = monthDaysOfSpan(entry);
  const span = { ...itemOn(input, entry, first), firstDay: first, lastDay: last };
  knownSpans.set(entry, span);
  return span;
}

/** The hours that are always in sight, in minutes of the day. */
const [usualStart, usualEnd] = [9 * 60, 17 * 60];
/** The least length of an item. What is over sooner is drawn so long. */
const leastMinutes = 20;

/** The items of 三日视图. */
export function threeDays(input: WidgetDataInput) {
  const today = input.now.date;
  const entries = shownEntries(input, today, today.addDays(2));
  const allDay = entries.filter(isAboveHours).map(entry => spanOf(input, entry));
  const timed = [0, 1, 2].flatMap(place => {
    const day = today.epochDay + place;
    return entries.flatMap((entry): readonly WidgetTimedItem[] => {
      const piece = isAboveHours(entry) ? null : pieceOn(day, entry, leastMinutes);
      if (!piece) return [];
      const { from: start, minutes } = piece;
      const item = itemOn(input, entry, day);
      return [{ ...item, key: `${item.key} ${day}`, day, start, end: start + minutes }];
    });
  });
  const ofToday = entries.filter(entry => covers(entry, today.epochDay));
  const todos = pressingTodos(
    input,
    ofToday.map(({ id }) => ({ key: id })),
  ).map(todo => ({
    ...{ ...todo, title: `☐ ${todo.title}` },
    ...{ firstDay: today.epochDay, lastDay: today.epochDay },
  }));
  const fullHour = (minutes: number, round: (hours: number) => number) => 60 * round(minutes / 60);
  return {
    ...{ allDay: [...allDay, ...todos], timed },
    startMinute: fullHour(Math.min(usualStart, ...timed.map(({ start }) => start)), Math.floor),
    endMinute: fullHour(Math.max(usualEnd, ...timed.map(({ end }) => end)), Math.ceil),
  };
}
