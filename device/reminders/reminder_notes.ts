/*
 * Turns reminder notes into JSON text and back, so that a restart finds the plan and what was told
 * or put off. Writing spreads the maps into lists of pairs. Reading trusts no field: it checks
 * each type and builds new objects from the fields it knows. The readers of list entries return a
 * list of none or one, so that `flatMap` drops a damaged entry and keeps its neighbours.
 */
import { isJsonObject, type JsonObject } from '../../src/base/text/json_object.ts';
import type { AlikeDays } from '../../src/platform/alike_days.ts';
import type {
  PlannedMoment,
  PlannedReminder,
  RemindedTime,
  ReminderPlan,
  ToldReminder,
  ToldState,
} from '../../src/platform/reminders.ts';

/** What the host must know again after a restart. */
export interface ReminderNotes {
  readonly plan: ReminderPlan | null;
  /** When each reminder was told, by its id. */
  readonly knownSince: ReadonlyMap<string, number>;
  /** Told reminders that have never rung: missed, or silenced before their time. */
  readonly unheard: ReadonlyMap<string, Unheard>;
  /** When reminders that were put off ring again. */
  readonly snoozedUntil: ReadonlyMap<string, number>;
  /**
   * `HostReminders` compares this list by reference to decide whether listeners are told, so a
   * change needs a new array.
   */
  readonly told: readonly ToldReminder[];
}

/** When a reminder would have rung, and the `ruleSet` that it had. */
export interface Unheard {
  readonly time: number;
  readonly ruleSet: number;
}

/**
 * Shared starting value: changes go into copies of these maps, never into the maps themselves.
 */
export const noNotes: ReminderNotes = {
  plan: null,
  knownSince: new Map(),
  unheard: new Map(),
  snoozedUntil: new Map(),
  told: [],
};

export interface ReminderStorage {
  read(): Promise<ReminderNotes>;
  /**
   * Takes the whole notes each time, not a difference. `HostReminders` queues its calls, so that
   * an earlier write cannot end after a later one.
   */
  write(notes: ReminderNotes): Promise<void>;
}

/**
 * `JSON.stringify` would turn a `Map` into `{}`. As pairs, a map from "a" to 5 becomes
 * `[["a",5]]`, which `readTimes` takes back.
 */
export function notesToText({ knownSince, unheard, snoozedUntil, ...notes }: ReminderNotes): string {
  const maps = { knownSince: [...knownSince], unheard: [...unheard], snoozedUntil: [...snoozedUntil] };
  return JSON.stringify({ ...notes, ...maps });
}

/** Reads the notes. A damaged entry is left out. Null where there is nothing else. */
export function readNotes(text: string): ReminderNotes | null {
  try {
    const json: unknown = JSON.parse(text);
    if (!isJsonObject(json)) throw new TypeError('An object was expected');
    return {
      plan: readPlan(json.plan),
      knownSince: new Map(readTimes(json.knownSince)),
      unheard: new Map(listOf(json.unheard).flatMap(readUnheard)),
      snoozedUntil: new Map(readTimes(json.snoozedUntil)),
      told: listOf(json.told).flatMap(readTold),
    };
  } catch {
    return null;
  }
}

/**
 * Without a numeric revision the whole plan is dropped, since `replacePlan` compares revisions to
 * tell a newer plan.
 */
function readPlan(json: unknown): ReminderPlan | null {
  if (!isJsonObject(json) || typeof json.revision !== 'number') return null;
  return {
    revision: json.revision,
    reminders: listOf(json.reminders).flatMap(readDays),
    sound: typeof json.sound === 'string' ? json.sound : null,
    isAlarm: json.isAlarm === true,
  };
}

function readDays(json: unknown): AlikeDays<PlannedReminder>[] {
  const days = isJsonObject(json) ? listOf(json.days).filter(day => typeof day === 'number') : [];
  // With no usable day left, `days` is omitted rather than kept as an empty list.
  return readReminder(json).map(reminder => (days.length > 0 ? { ...reminder, days } : reminder));
}

function readReminder(json: unknown): PlannedReminder[] {
  const moment = readMoment(json);
  if (!moment || !isJsonObject(json)) return [];
  const { id, begin, ruleSet, pushName } = json;
  // Only the id and the time are indispensable; texts fall back to '' and optional fields are left
  // off.
  if (typeof id !== 'string') return [];
  return [
    {
      id,
      ...moment,
      begin: readBegin(begin),
      title: textOf(json, 'title'),
      body: textOf(json, 'body'),
      payload: textOf(json, 'payload'),
      isContinuous: json.isContinuous === true,
      ...(typeof ruleSet === 'number' && { ruleSet }),
      ...(typeof pushName === 'string' && { pushName }),
    },
  ];
}

function readMoment(json: unknown): PlannedMoment | null {
  if (!isJsonObject(json) || typeof json.time !== 'number') return null;
  return { time: json.time, reading: typeof json.reading === 'number' ? json.reading : null };
}

function readBegin(json: unknown): RemindedTime | null {
  const moment = readMoment(json);
  if (!moment || !isJsonObject(json)) return null;
  const length = typeof json.length === 'number' ? json.length : null;
  return { ...moment, isAllDay: json.isAllDay === true, length, ...(json.isEnd === true && { isEnd: true }) };
}

/**
 * A new `ToldState` must be added here too: `satisfies` rejects wrong names but not a missing one,
 * and reading would drop its entries.
 */
const states: readonly unknown[] = ['ringing', 'snoozed', 'opened', 'missed'] satisfies ToldState[];

function readTold(json: unknown): ToldReminder[] {
  if (!isJsonObject(json) || !states.includes(json.state)) return [];
  const state = json.state as ToldState;
  const since = typeof json.since === 'number' ? json.since : 0;
  return readReminder(json.reminder).map(reminder => ({ reminder, state, since }));
}

function readUnheard(json: unknown): [string, Unheard][] {
  const [id, unheard]: unknown[] = Array.isArray(json) ? json : [];
  if (typeof id !== 'string' || !isJsonObject(unheard) || typeof unheard.time !== 'number') return [];
  // 0 is also what `HostReminders` assumes for a reminder without a `ruleSet`, so the two still
  // compare as equal.
  return [[id, { time: unheard.time, ruleSet: typeof unheard.ruleSet === 'number' ? unheard.ruleSet : 0 }]];
}

function readTimes(json: unknown): [string, number][] {
  return listOf(json).flatMap(entry => {
    const [id, time]: unknown[] = Array.isArray(entry) ? entry : [];
    // The double brackets keep the pair whole, as `flatMap` removes one level.
    return typeof id === 'string' && typeof time === 'number' ? [[id, time]] : [];
  });
}

function listOf(json: unknown): readonly unknown[] {
  return Array.isArray(json) ? json : [];
}

function textOf(json: JsonObject, name: string): string {
  const value = json[name];
  return typeof value === 'string' ? value : '';
}
