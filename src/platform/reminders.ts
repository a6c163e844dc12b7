import type { Listenable } from '../base/change/change_notifier.ts';
import type { AlikeDays } from './alike_days.ts';

/** How long a reminder that is put off stays silent. */
export const snoozeMilliseconds = 300_000;

/**
 * Begins the ids of reminders from the user's own calendar, which go on ringing while examples are shown. Their items
 * lie in another data folder, and the plan of the examples does not contain them.
 */
export const ownCalendarMark = 'own|';

export interface PlannedMoment {
  /** In milliseconds since 1970. */
  readonly time: number;
  /**
   * What the device's clock shows at this moment, as if it were UTC. It is set for a moment that goes by the clock
   * wherever the device is (当天上午9点): in another zone, the moment comes when the clock there shows this. Null when the
   * moment is an instant.
   */
  readonly reading: number | null;
}

/** When the item that a reminder is about begins. For a whole day this is its midnight. */
export interface RemindedTime extends PlannedMoment {
  readonly isAllDay: boolean;
  /** How long the item lasts, in milliseconds. Null: until it is done. */
  readonly length: number | null;
  /** Whether the reminder is about the end of the item. */
  readonly isEnd?: boolean;
}

/** One reminder to ring. The device knows nothing of the item behind it. A time that has passed is due at once. */
export interface PlannedReminder extends PlannedMoment {
  /**
   * The same in every plan, also when the device has moved to another zone. A reminder that was told is never told
   * again.
   */
  readonly id: string;
  readonly title: string;
  /**
   * The place, or what else there is to say. When the item begins is added by `reminderLines` at the time of telling.
   */
  readonly body: string;
  readonly begin?: RemindedTime | null | undefined;
  /** Tells the window which item the reminder belongs to. */
  readonly payload: string;
  /** Whether it rings until the user stops it or puts it off. Otherwise it rings once. */
  readonly isContinuous: boolean;
  /**
   * Changes when the item gets other reminder times. Then reminders that the user has silenced for the whole item ring
   * again.
   */
  readonly ruleSet?: number;
  /** Only on a phone: the name that the service gives to the same reminder when it pushes it. */
  readonly pushName?: string;
}

/** All reminders that are to ring. A plan replaces the one before. */
export interface ReminderPlan {
  /** Rises from plan to plan, so that a late plan from a window that has handed over changes nothing. */
  readonly revision: number;
  readonly reminders: readonly AlikeDays<PlannedReminder>[];
  /**
   * Reminders that do not ring, as their calendars are hidden. Those that the user has silenced stay silent once the
   * calendars are shown again.
   */
  readonly hidden?: readonly AlikeDays<PlannedReminder>[];
  /**
   * Set when an account has left this device: nothing stays noted of reminders outside this plan, such as when they
   * were told.
   */
  readonly forgetsOthers?: boolean;
  /**
   * The name of a tone in assets/sounds/reminder, or of the user's own tone, "*.wav" in the folder "Sounds" of the
   * support folder.
   */
  readonly sound: string | null;
  /** Whether continuous reminders bring the app to the front, also when no window is open. */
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
  /** In milliseconds since 1970. */
  readonly since: number;
}

export interface ReminderAbilities {
  /** Whether the desktop shows notices. */
  readonly notices: boolean;
  /** Whether reminders can bring the app to the front. */
  readonly alarms: boolean;
}

/** Which parts of the ringing the open window takes over from the device. */
export interface WindowRinging {
  /** Whether it shows the notices on the desktop. */
  readonly notices: boolean;
  /** Whether it plays the sounds. It cannot while its browser keeps it silent. */
  readonly sounds: boolean;
}

/**
 * Rings at the planned times, whether a window is open or not. It keeps the plan, the reminders that were told and the
 * user's answers, also over a restart.
 */
export interface Reminders {
  /** How many reminders a plan may have. Days of a series that ring alike count as one. */
  readonly capacity: number;
  /** Reminders that were told and wait for an answer, or for the window. A new plan does not change them. */
  readonly told: Listenable & { readonly value: readonly ToldReminder[] };
  /** Reads the plan that the device has. */
  readPlan(): Promise<ReminderPlan | null>;
  /**
   * Replaces the plan in one step, once the new one is safely stored; until then the old one rings, and what is due in
   * it by then is told first. A reminder that was put off rings again with the text of the new plan.
   */
  replacePlan(plan: ReminderPlan): Promise<void>;
  /** Silences a reminder, which rings again after `snoozeMilliseconds` with the sound that the plan has then. */
  snooze(id: string): Promise<void>;
  /**
   * Settles reminders for good, whether they have rung or not: they were stopped, opened, seen, or are no longer true.
   * They fall silent at once and leave `told`. One that was still to come rings after all once a plan names it with
   * another `ruleSet`, or again after a plan without it.
   */
  settle(ids: readonly string[]): Promise<void>;
  /** Which of these were told or settled. Reminders that are due by now are told first. */
  findKnown(ids: readonly string[]): Promise<readonly string[]>;
  /** Says what this window takes over from now on. It ends with the window. */
  takeRinging(taken: WindowRinging): Promise<void>;
  /** What the device can do now. The user may have changed it in the settings of the system. */
  abilities(): Promise<ReminderAbilities>;
}
