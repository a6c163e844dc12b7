import { compareTexts } from '../../base/text/compare_texts.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import type { AuditedEvent } from './audited_event.ts';
import { Clashes, endOf, startOf } from './clashes.ts';

/** An event on one of its days. */
export interface AuditInstance extends AuditedEvent {
  readonly entry: ViewEntry;
}

type AtLeastOne<T> = readonly [T, ...T[]];
type Groups<T> = Map<string, [T, ...T[]]>;

/** The days of one event among those that were entered several times. */
export interface DuplicateSeries {
  /** The id of the event. */
  readonly key: string;
  readonly instances: AtLeastOne<AuditInstance>;
}

/** One appointment that was entered several times, on all days on which the copies meet. */
export interface DuplicateGroup {
  readonly key: string;
  /** The copies on each of the days. */
  readonly occurrences: AtLeastOne<AtLeastOne<AuditInstance>>;
  /** The events that are copies of each other. The one most worth keeping comes first. */
  readonly series: readonly DuplicateSeries[];
  readonly keepSeriesKey: string;
}

/** Appointments that take place at the same time, if only by way of others. */
export interface ConflictGroup {
  readonly key: string;
  readonly instances: readonly AuditInstance[];
  readonly start: DateTime;
  readonly end: DateTime;
}

export interface AuditResult {
  readonly duplicateGroups: readonly DuplicateGroup[];
  readonly conflictGroups: readonly ConflictGroup[];
  readonly analyzedCount: number;
}

/**
 * Finds what was entered several times and what takes place at the same time. A long range comes a few days at a time:
 * copies begin together, and of what is still going on only the end counts.
 */
export class ScheduleAnalysis {
  private analyzedCount = 0;
  private readonly duplicates: Groups<AtLeastOne<AuditInstance>> = new Map();
  private readonly clashes: Clashes<AuditInstance>;

  /** `mayMeet` tells by the ids of two items whether both can be attended. */
  constructor(mayMeet: (one: string, two: string) => boolean = () => false) {
    this.clashes = new Clashes({ mayMeet: (one, two) => mayMeet(one.event.id, two.event.id) });
  }

  /** Adds all that begins on the next few days. */
  add(instances: readonly AuditInstance[]): void {
    const valid = instances.filter(({ entry }) => entry.allDay || endOf(entry) >= startOf(entry));
    this.analyzedCount += valid.length;
    valid.sort((a, b) => startOf(a.entry) - startOf(b.entry) || endOf(b.entry) - endOf(a.entry));
    for (const copies of groupBy(valid, exactDuplicateKey).values()) {
      const isDuplicated = copies.some(({ event }) => event !== copies[0].event);
      if (isDuplicated) addTo(this.duplicates, mergeKeyOf(copies), copies);
      // Copies do not clash with each other, and clash with other appointments only once.
      for (const instance of isDuplicated ? [mostWorthKeeping(copies)] : copies) {
        this.clashes.add(instance, instance.entry);
      }
    }
  }

  get result(): AuditResult {
    return {
      duplicateGroups: [...this.duplicates].map(([key, occurrences]) => duplicateGroupOf(key, occurrences)),
      conflictGroups: this.clashes.groups.map(conflictGroupOf),
      analyzedCount: this.analyzedCount,
    };
  }
}

/** A key that stays the same when the event is read anew. */
export function instanceKey({ event, entry }: AuditInstance): string {
  return `${event.id}@${startOf(entry)}@${endOf(entry)}`;
}

/**
 * Compares two copies: positive when the first is more worth keeping. What cannot be deleted here comes before what
 * can, then what says more, then what is newer.
 */
function compareKeepPreference(a: AuditInstance, b: AuditInstance): number {
  return (
    Number(a.blockReason !== null) - Number(b.blockReason !== null) ||
    Number(!a.isWritable) - Number(!b.isWritable) ||
    completenessScore(a.event) - completenessScore(b.event) ||
    compareLastChanges(a.event, b.event)
  );
}

export function mostWorthKeeping(instances: AtLeastOne<AuditInstance>): AuditInstance {
  return instances.reduce((best, other) => (compareKeepPreference(other, best) > 0 ? other : best));
}

function completenessScore({ description, location, reminders, icsUid, remoteId }: CalendarEvent): number {
  const isFilled = (text: string | null) => Boolean(text?.trim());
  return (
    4 * Number(isFilled(description)) +
    3 * Number(isFilled(location)) +
    2 * Number(Boolean(reminders?.length)) +
    2 * Number(isFilled(icsUid)) +
    Number(isFilled(remoteId))
  );
}

function compareLastChanges(a: CalendarEvent, b: CalendarEvent): number {
  const [changedA, changedB] = [a.updatedAt ?? a.createdAt, b.updatedAt ?? b.createdAt];
  if (!changedA && !changedB) return compareTexts(b.id, a.id);
  return (changedA?.instant ?? 0) - (changedB?.instant ?? 0);
}

function duplicateGroupOf(key: string, occurrences: DuplicateGroup['occurrences']): DuplicateGroup {
  const bySeries = groupBy(occurrences.flat(), ({ event }) => event.id);
  const series = [...bySeries].map(([id, instances]) => ({ key: id, instances }));
  series.sort((a, b) => compareKeepPreference(b.instances[0], a.instances[0]));
  return { key, occurrences, series, keepSeriesKey: series[0]?.key ?? '' };
}

function conflictGroupOf(instances: AtLeastOne<AuditInstance>): ConflictGroup {
  const [{ entry: first }] = instances;
  const last = instances.reduce(
    (latest, { entry }) => (endOf(entry) > endOf(latest) ? entry : latest),
    first,
  );
  return {
    key: instances.map(instanceKey).sort(compareTexts).join('|'),
    instances,
    start: first.start,
    end: last.end ?? last.start,
  };
}

function exactDuplicateKey({ plainTitle, entry }: AuditInstance): string {
  return `${plainTitle}|${entry.allDay}|${startOf(entry)}|${endOf(entry)}`;
}

/**
 * A key for the group of these copies. The copies of a series meet on many days, which are one group as long as the
 * events and the time of day are the same.
 */
function mergeKeyOf(copies: AtLeastOne<AuditInstance>): string {
  const [{ plainTitle, entry }] = copies;
  const ids = new Set(copies.map(({ event }) => event.id));
  const timeOfDay = entry.allDay ? 'all-day' : entry.start.timeOfDay;
  const duration = endOf(entry) - startOf(entry);
  return `${[...ids].sort(compareTexts)}|${timeOfDay}:${duration}|${plainTitle}`;
}

export function groupBy<T>(items: readonly T[], keyOf: (item: T) => string): Groups<T> {
  const groups: Groups<T> = new Map();
  for (const item of items) addTo(groups, keyOf(item), item);
  return groups;
}

function addTo<T>(groups: Groups<T>, key: string, item: T): void {
  const group = groups.get(key);
  if (group) group.push(item);
  else groups.set(key, [item]);
}
