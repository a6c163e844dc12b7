import type { DateTime } from '../../base/time/date_time.ts';
import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import type { CalendarItem } from '../model/calendar_item.ts';
import { seriesBefore, seriesFrom } from '../series/change_occurrence.ts';
import { isUsedUp } from '../series/exclusion_dates.ts';
import { shownStartOf } from '../series/leap_day.ts';
import { sameDayIn } from '../series/reschedule_series.ts';
import { daysOfSeries } from '../series/series_days.ts';
import { familyOf, originIn, originOf } from '../series/series_family.ts';
import type { SeriesContext, SeriesItem } from '../series/series_item.ts';
import { changedNames, type ItemVersions, mergeItem } from './merge_item.ts';
import type { MetSeries } from './met_series.ts';

/** How each series was met, and whose it is. */
type Origins<Item extends SeriesItem<Item>> = Pick<MetSeries<Item>, 'asMet' | 'sideOf'>;

/** A series that began where another one was cut, after both sides had known that as one. */
interface SeriesPart<Item> {
  readonly item: Item;
  /** The day of the former series with which it begins. */
  readonly day: DateTime;
  /** Whether the series was cut here. */
  readonly isOwn: boolean;
}

interface MergedParts<Item> {
  readonly parts: readonly SeriesPart<Item>[];
  /** Series that are given up: both sides have cut on the same day, and one of their two series is left. */
  readonly doubled: readonly Item[];
}

/** How far somebody may have moved a part when cutting it off. */
const mostDaysMoved = 40;

/**
 * Where one side has cut a series, what the other did to it also holds for the days that are in another series now. Each
 * part is compared with what the other side has from its first day on.
 */
export function mergeParts<Item extends SeriesItem<Item>>(
  context: SeriesContext,
  versions: ItemVersions<Item>,
  { stored, met }: { readonly stored: readonly Item[]; readonly met: Origins<Item> },
  merge: (versions: ItemVersions<Item>) => Item = parts => mergeItem(context.expander, parts),
): MergedParts<Item> {
  const parts = partsOf(context.expander, versions, stored, met);
  const twinOf = ({ isOwn, day }: SeriesPart<Item>) =>
    parts.find(part => part.isOwn !== isOwn && part.day.isSameDay(day));
  const isDoubled = (part: SeriesPart<Item>) => part.isOwn && twinOf(part) !== undefined;
  const left = parts.filter(part => !isDoubled(part));
  return {
    parts: left.map(part => {
      const previous = seriesFrom(context, versions.previous, part.day);
      const twin = twinOf(part)?.item;
      // The later push holds, under the name that the cloud knows already.
      const mine = twin ? withNameOf(part.item, twin) : part.item;
      const theirs = twin ? part.item : otherFrom(context, versions, parts, part);
      return {
        ...part,
        item: theirs ? merge({ mine, theirs, previous }) : untilNext(context, previous, part, left),
      };
    }),
    doubled: parts.filter(isDoubled).map(({ item }) => item),
  };
}

/** Whether a series that one side has deleted goes on there in others. */
export function goesOn<Item>(side: 'mine' | 'theirs', { parts, doubled }: MergedParts<Item>): boolean {
  return doubled.length > 0 || parts.some(({ isOwn }) => isOwn === (side === 'mine'));
}

function withNameOf<Item extends SeriesItem<Item>>({ id, remoteId, createdAt }: Item, twin: Item): Item {
  return twin.copyWith({ id, remoteId, createdAt });
}

function partsOf<Item extends SeriesItem<Item>>(
  expander: RecurrenceExpander,
  versions: ItemVersions<Item>,
  stored: readonly Item[],
  met: Origins<Item>,
): readonly SeriesPart<Item>[] {
  const { mine, theirs, previous } = versions;
  const name = familyOf(previous.id);
  const items = stored.map(item => met.asMet(item));
  const family = items.filter(({ id, recurrence }) => recurrence && familyOf(id) === name);
  return family.flatMap(item => {
    const day = item.id === previous.id ? null : firstDayOf(expander, versions, item, family);
    if (!day) return [];
    const hasDay = (side: Item) => sameDayIn(expander, side, previous, day) !== null;
    // A day that was changed alone may repeat too: its series still has it.
    if (hasDay(mine) && hasDay(theirs)) return [];
    return { item, day, isOwn: hasDay(theirs) || (!hasDay(mine) && met.sideOf(item, versions) === 'mine') };
  });
}

/** The day of the former series with which an item begins. Null when the item had left the series before. */
function firstDayOf<Item extends SeriesItem<Item>>(
  expander: RecurrenceExpander,
  { mine, theirs, previous }: ItemVersions<Item>,
  item: Item,
  family: readonly Item[],
): DateTime | null {
  const start = shownStartOf(expander, item);
  if (!start) return null;
  const cut = cutDayOf({ id: item.id, start }, [previous, mine, theirs, ...family]);
  const from = cut ?? start;
  // The item may have been cut off a part that had moved.
  const besides = cut ? 6 : 0;
  const whole = {
    ...previous,
    exDates: null,
    recurrence: previous.recurrence?.copyWith({ until: null }) ?? null,
  };
  const [day] = daysOfSeries(expander, whole, from.addDays(-besides), from.addDays(besides)).toSorted(
    (a, b) => Math.abs(a.daysSince(from)) - Math.abs(b.daysSince(from)),
  );
  return day && sameDayIn(expander, previous, previous, day) ? day : null;
}

/** The day on which an item has left one of these. Null: it has not, or they have moved since. */
export function cutDayOf(
  { id, start }: Pick<CalendarItem, 'id' | 'start'>,
  sources: readonly CalendarItem[],
): DateTime | null {
  const origin = originIn(id);
  if (!start || !origin) return null;
  const near = Array.from({ length: 2 * mostDaysMoved + 1 }, (_, at) => start.addDays(at - mostDaysMoved));
  return near.find(day => sources.some(series => originOf(series, day) === origin)) ?? null;
}

/** What the other side has from the first day of this part on. Null: these days were deleted there. */
function otherFrom<Item extends SeriesItem<Item>>(
  context: SeriesContext,
  { mine, theirs, previous }: ItemVersions<Item>,
  parts: readonly SeriesPart<Item>[],
  { isOwn, day }: SeriesPart<Item>,
): Item | null {
  const { expander } = context;
  const other = isOwn ? theirs : mine;
  const date = sameDayIn(expander, other, previous, day);
  if (date) return seriesFrom(context, other, date);
  const part = partWith(
    context,
    previous,
    parts.filter(one => one.isOwn !== isOwn),
    day,
  );
  return part && seriesFrom(context, part.item, part.date);
}

/** What the other side has deleted goes on here, up to where it has a series again. */
function untilNext<Item extends SeriesItem<Item>>(
  { expander }: SeriesContext,
  previous: Item,
  { item, day, isOwn }: SeriesPart<Item>,
  parts: readonly SeriesPart<Item>[],
): Item {
  const ends = parts.flatMap(next => {
    const isNext = next.isOwn !== isOwn && next.day.isAfter(day);
    return (isNext && sameDayIn(expander, item, previous, next.day)) || [];
  });
  const [end] = ends.toSorted((a, b) => a.compareTo(b));
  return end ? seriesBefore(item, end) : item;
}

/** The part that has this day of the former series now, and the date that it has there. */
export function partWith<Item extends SeriesItem<Item>>(
  context: SeriesContext,
  previous: Item,
  parts: readonly SeriesPart<Item>[],
  day: DateTime,
): { readonly item: Item; readonly date: DateTime } | null {
  const [part] = parts
    .filter(one => one.day.epochDay <= day.epochDay)
    .toSorted((a, b) => b.day.epochDay - a.day.epochDay);
  if (!part) return null;
  const { item } = part;
  const date = sameDayIn(context.expander, item, seriesFrom(context, previous, part.day), day);
  return date && { item, date };
}

/** The items that are not stored like that: the others need not be sent. */
export function changedItems<Item extends SeriesItem<Item>>(
  items: readonly Item[],
  stored: readonly Item[],
): readonly Item[] {
  return items.filter(item => {
    const before = stored.find(({ id }) => id === item.id);
    return !before || changedNames(before, item).length > 0;
  });
}

/** Whether both sides together have taken all days of a series, so that no record is left of it. */
export function haveLostAllDays<Item extends SeriesItem<Item>>(
  { expander }: SeriesContext,
  { mine, theirs }: ItemVersions<Item>,
  merged: Item,
): boolean {
  return isUsedUp(expander, merged) && !isUsedUp(expander, mine) && !isUsedUp(expander, theirs);
}
