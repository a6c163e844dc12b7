/*
 * Finds entries that overlap and the free times around them, and writes entries as JSON fields.
 * The groups from findConflictGroups go into getConflictGroupsSmartFreeSlots together with the
 * same busy list, since members are told from other entries by object identity and not by id. An
 * entry without an end counts as a moment at its start.
 */
import type { JsonObject } from '../../base/text/json_object.ts';
import { Clashes } from '../../calendar_ui/check/clashes.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import type { BusyTimes } from './busy_times.ts';

interface FreeSlot {
  readonly start: string;
  readonly end: string;
}

export interface ConflictFreeSlots {
  /** The day on which the clash begins. */
  readonly date: string;
  readonly slots: readonly FreeSlot[];
}

const minuteMs = 60_000;

/** Groups entries that overlap. `mayMeet` tells by their ids that two of them are no clash. */
export function findConflictGroups(
  busy: BusyTimes,
  mayMeet: (one: string, two: string) => boolean = () => false,
): readonly BusyTimes[] {
  const clashes = new Clashes<ViewEntry>({
    leastShared: minuteMs,
    mayMeet: (one, two) => mayMeet(one.id, two.id),
  });
  for (const entry of busy.toSorted(compareStarts)) clashes.add(entry, entry);
  return clashes.groups;
}

/** The free times near each clash, from its beginning to what comes next on that day. */
export function getConflictGroupsSmartFreeSlots(
  busy: BusyTimes,
  groups: readonly BusyTimes[],
): readonly ConflictFreeSlots[] {
  const sorted = busy.toSorted(compareStarts);
  return groups.flatMap(group => {
    const [first] = group;
    if (!first) return [];
    // The latest end counts, not that of the last member: 14:00-16:00 and 14:30-15:00 end at
    // 16:00.
    const end = group.map(endOf).reduce((a, b) => (b.isAfter(a) ? b : a));
    const others = sorted.filter(entry => !group.includes(entry) && !endOf(entry).isBefore(first.start));
    // The list is sorted, so the first match is the nearest. With none on that day, the free time
    // stops where the clash ends.
    const next = others.find(({ start }) => start.isAfter(end) && start.isSameDay(end));
    const until = next?.start ?? end;

    const slots: FreeSlot[] = [];
    const addSlot = (from: typeof end, to: typeof end) =>
      slots.push({ start: from.asWall().toIso(), end: to.asWall().toIso() });
    // The time of the clash itself counts as free, because its members are not among the others. A
    // clash at 14:00-16:00 beside 16:00-17:00 and 18:00-19:00 gives 14:00-16:00 and 17:00-18:00.
    let from = first.start;
    for (const other of others.filter(({ start }) => !start.isAfter(end))) {
      if (other.start.isAfter(from) && other.start.isBefore(until)) addSlot(from, other.start);
      // Moves forward only, so that a short entry inside a longer one does not reopen busy time.
      if (endOf(other).isAfter(from)) from = endOf(other);
    }
    if (from.isBefore(until)) addSlot(from, until);
    return [{ date: first.start.formatDateKey(), slots }];
  });
}

/** An entry in the form of `toBriefMap`. */
export function briefEntryMap({
  id,
  title,
  description,
  location,
  start,
  end,
  allDay,
}: ViewEntry): JsonObject {
  const [from, to] = [start, end ?? start].map(time => time.asWall().toIso());
  return { id, title, description, location, start: from, end: to, allDay };
}

function compareStarts(a: ViewEntry, b: ViewEntry): number {
  return a.start.compareTo(b.start);
}

function endOf({ start, end }: ViewEntry) {
  return end ?? start;
}
