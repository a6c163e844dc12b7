import { TodoPriority } from '../../app_state/enumerations.ts';
import { parseInteger } from '../../base/text/stored_values.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import type { ZoneRules } from '../../base/time/zone_rules.ts';
import type { PlacedTodo } from '../../events/model/compare_by_start.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import type { FindNextOccurrence, NextOccurrence } from '../changes/next_occurrences.ts';
import { type HandPlace, readHandPlace } from './hand_place.ts';

/** What has to be known of a todo to order todos, and to group them by date. */
export interface TodoPlace extends PlacedTodo {
  readonly todo: TodoItem;
  /** 0 for what is overdue or due within 30 days, 1 without a date, 2 for what is further ahead. */
  readonly band: number;
  readonly priority: number;
  /** Times count in whole seconds, as the cloud keeps them. */
  readonly createdSecond: number;
  readonly completedSecond: number;
  /** For a completed repeating todo, the last day that is done. */
  readonly doneDay: number;
  readonly remoteNumber: number;
  readonly handPlace: HandPlace | null;
}

interface KnownPlace {
  readonly next: NextOccurrence;
  readonly zone: ZoneRules;
  readonly place: TodoPlace;
}

/** Places that are known already: thousands of todos are sorted again after each change of one. */
const knownPlaces = new WeakMap<TodoItem, KnownPlace>();

export function todoPlaceOf(todo: TodoItem, nextOccurrence: FindNextOccurrence): TodoPlace {
  const next = nextOccurrence(todo);
  const zone = deviceTimeZone();
  const known = knownPlaces.get(todo);
  if (known?.next === next && known.zone === zone) return known.place;
  const place = findPlace(todo, next);
  knownPlaces.set(todo, { next, zone, place });
  return place;
}

function findPlace(todo: TodoItem, next: NextOccurrence): TodoPlace {
  const localStart = todo.localStartTime(next.date);
  return {
    todo,
    allDay: todo.allDay,
    localStart,
    band: localStart === null ? 1 : next.daysUntil > 30 ? 2 : 0,
    priority: TodoPriority.indexOf(todo.priority),
    createdSecond: secondOf(todo.createdAt),
    completedSecond: secondOf(todo.completedAt),
    doneDay: todo.repeatOffsetDate && localStart ? localStart.epochDay : 0,
    remoteNumber: Math.max(parseInteger(todo.remoteId) ?? 0, 0),
    handPlace: readHandPlace(todo),
  };
}

function secondOf(time: DateTime | null): number {
  return time ? Math.floor(time.instant / 1000) : 0;
}
