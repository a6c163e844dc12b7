import { isJsonObject, type JsonObject } from '../../src/base/text/json_object.ts';
import type { PlannedReminder, ReminderPlan, ToldReminder, ToldState } from '../../src/platform/reminders.ts';

/** What the host must know again after a restart. */
export interface ReminderNotes {
  readonly plan: ReminderPlan | null;
  /** When each reminder was told, by its id. */
  readonly knownSince: ReadonlyMap<string, number>;
  /** When those that were put off ring again. */
  readonly snoozedUntil: ReadonlyMap<string, number>;
  readonly told: readonly ToldReminder[];
}

export const noNotes: ReminderNotes = {
  plan: null,
  knownSince: new Map(),
  snoozedUntil: new Map(),
  told: [],
};

export interface ReminderStorage {
  read(): Promise<ReminderNotes>;
  write(notes: ReminderNotes): Promise<void>;
}

export function notesToText({ knownSince, snoozedUntil, ...notes }: ReminderNotes): string {
  return JSON.stringify({ ...notes, knownSince: [...knownSince], snoozedUntil: [...snoozedUntil] });
}

/** A damaged entry is left out. Null where there is nothing else. */
export function readNotes(text: string): ReminderNotes | null {
  try {
    const json: unknown = JSON.parse(text);
    if (!isJsonObject(json)) throw new TypeError('An object was expected');
    return {
      plan: readPlan(json.plan),
      knownSince: new Map(readTimes(json.knownSince)),
      snoozedUntil: new Map(readTimes(json.snoozedUntil)),
      told: listOf(json.told).flatMap(readTold),
    };
  } catch {
    return null;
  }
}

function readPlan(json: unknown): ReminderPlan | null {
  if (!isJsonObject(json) || typeof json.revision !== 'number') return null;
  return {
    revision: json.revision,
    reminders: listOf(json.reminders).flatMap(readReminder),
    sound: typeof json.sound === 'string' ? json.sound : null,
    isAlarm: json.isAlarm === true,
  };
}

function readReminder(json: unknown): PlannedReminder[] {
  if (!isJsonObject(json)) return [];
  const { id, time, reading, pushName } = json;
  if (typeof id !== 'string' || typeof time !== 'number') return [];
  return [
    {
      id,
      time,
      reading: typeof reading === 'number' ? reading : null,
      title: textOf(json, 'title'),
      body: textOf(json, 'body'),
      payload: textOf(json, 'payload'),
      isContinuous: json.isContinuous === true,
      ...(typeof pushName === 'string' && { pushName }),
    },
  ];
}

const states: readonly unknown[] = ['ringing', 'snoozed', 'opened', 'missed'] satisfies ToldState[];

function readTold(json: unknown): ToldReminder[] {
  if (!isJsonObject(json) || !states.includes(json.state)) return [];
  const state = json.state as ToldState;
  return readReminder(json.reminder).map(reminder => ({ reminder, state }));
}

function readTimes(json: unknown): [string, number][] {
  return listOf(json).flatMap(entry => {
    const [id, time]: unknown[] = Array.isArray(entry) ? entry : [];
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
