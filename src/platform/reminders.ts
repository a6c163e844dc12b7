import type { Listenable } from '../base/change/change_notifier.ts';
import type { AlikeDays } from './alike_days.ts';

/** How long a reminder that is put off stays silent. */
export const snoozeMilliseconds = 300_000;

/**
 * Begins the id of what the user's own calendar tells while examples are shown. What it reminds of lies in another data
 * folder, and the plan of this one says nothing about it.
 */
export const ownCalendarMark = 'own|';

export interface PlannedMoment {
  /** The instant, in milliseconds since 1970. */
  readonly time: number;
  /**
   * What the device's clock shows then, as if it were UTC. Set when it goes by the clock wherever the device is
   * (当天上午9点): in another zone, it comes when the clock there shows this. Null when it belongs to the instant.
   */
  readonly reading: number | null;
}

/** When that begins of which somebody is reminded. Of whole days, the midnight. */
export interface RemindedTime extends PlannedMoment {
  readonly isAllDay: boolean;
  /** How long it lasts, in milliseconds. Null: until it is done. */
  readonly length: number | null;
  /** The reminder is about its end. */
  readonly isEnd?: boolean;
}

/** One thing to ring. The device knows nothing of what stands behind it. A time that has passed is due at once. */
export interface PlannedReminder extends PlannedMoment {
  /** The same in every plan, also when the device has moved to another zone. What was told once is never told again. */
  readonly id: string;
  readonly title: string;
  /** The place, or what else there is to say. When it begins, `reminderLines` adds in the moment of telling. */
  readonly body: string;
  readonly begin?: RemindedTime | null | undefined;
  /** Says the window whose reminder it is. */
  readonly payload: string;
  /** Rings until the user stops it or puts it off; the others ring once. */
  readonly isContinuous: boolean;
  /** Another one when its thing reminds at other times: what was silenced with all reminders of the thing rings again. */
  readonly ruleSet?: number;
  /** On a phone: what the service calls the same reminder when it pushes it. */
  readonly pushName?: string;
}

/** All that is to ring, in place of what was planned before. */
export interface ReminderPlan {
  /** Higher than that of the plan before: one that comes late, from a window that has handed over, changes nothing. */
  readonly revision: number;
  readonly reminders: readonly AlikeDays<PlannedReminder>[];
  /** These do not ring, as their calendars are hidden. What was silenced among them stays silent once they are shown again. */
  readonly hidden?: readonly AlikeDays<PlannedReminder>[];
  /** The name of a tone of assets/sounds/reminder, or of the user's own, "*.wav" in "Sounds" of the support folder. */
  readonly sound: string | null;
  /** Continuous reminders bring the app to the front, also when no window is open. */
  readonly isAlarm: boolean;
}

/**
 * ringing: now, and the user has not answered. snoozed: rings again later. opened: the user pressed its notice and
 * wants to see the item. missed: came due while nothing could ring, such as before this start or in a long sleep, and what
 * it is about is over.
 */
export type ToldState = 'ringing' | 'snoozed' | 'opened' | 'missed';

export interface ToldReminder {
  readonly reminder: PlannedReminder;
  readonly state: ToldState;
  /** Since when, in milliseconds since 1970. */
  readonly since: number;
}

export interface ReminderAbilities {
  /** The desktop shows notices. */
  readonly notices: boolean;
  /** Reminders can bring the app to the front. */
  readonly alarms: boolean;
}

/** What the open window does by itself. The rest is left to the device. */
export interface WindowRinging {
  /** The notices on the desktop. */
  readonly notices: boolean;
  /** False while its browser keeps it silent. */
  readonly sounds: boolean;
}

/**
 * Rings at the planned times, whether a window is open or not. It keeps the plan, what it has told and what the user
 * answered, also over a restart.
 */
export interface Reminders {
  /** How many reminders a plan may have. Days of a series that ring alike are one. */
  readonly capacity: number;
  /** What still waits for an answer or for the window. A new plan leaves it alone. */
  readonly told: Listenable & { readonly value: readonly ToldReminder[] };
  /** What the device holds. */
  readPlan(): Promise<ReminderPlan | null>;
  /**
   * Takes the place of the old plan in one step, once it is safely stored; until then the old one rings. What is due in
   * the old plan by then is told first. What was told and is named again rings with the new text once it was put off.
   */
  replacePlan(plan: ReminderPlan): Promise<void>;
  /** Silent now, and ringing again after `snoozeMilliseconds`, with the sound of the plan of that moment. */
  snooze(id: string): Promise<void>;
  /**
   * Done with these, whether they have rung or not: stopped, opened, seen, or no longer true. They are silent at once and
   * for good, and gone from `told`. One that was still to come rings after all once a plan names it with another `ruleSet`,
   * or again after one without it.
   */
  settle(ids: readonly string[]): Promise<void>;
  /** Those that it has told already, or that are settled. What is due by then is told first. */
  findKnown(ids: readonly string[]): Promise<readonly string[]>;
  /** Counts while this window is open, until it says something else. */
  takeRinging(taken: WindowRinging): Promise<void>;
  /** Asked each time: the user may have changed it in the system's settings. */
  abilities(): Promise<ReminderAbilities>;
}
