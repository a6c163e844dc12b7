/*
 * Holds the closed sets of names as `Enumeration` constants, each with a type of the same name
 * that `MemberOf` derives from its list. One import can thus serve both as value and as type, and
 * a new member reaches the type by itself. Reading by position goes through the list, so moving or
 * removing a member changes what numbers already stored mean. The cloud's numbers are kept apart
 * in `syncDataTypeCodes` and do not follow these positions.
 */
import { Enumeration, type MemberOf } from './enumeration.ts';

// What is stored, or shared by folders that do not import one another. Files and databases hold positions of members,
// so a new member goes to the end.

// Calendar items

export const CalendarView = new Enumeration('CalendarView', [
  'day',
  'days3',
  'week',
  'month',
  'year',
  'list',
]);
/**
 * Becomes the union 'day' | 'days3' | ... | 'list'. It may share the name of the constant because
 * TypeScript keeps types and values apart.
 */
export type CalendarView = MemberOf<typeof CalendarView>;

export const FrequencyType = new Enumeration('FrequencyType', ['daily', 'weekly', 'monthly', 'yearly']);
export type FrequencyType = MemberOf<typeof FrequencyType>;

/** Limits a repeat to statutory workdays or days off. */
export const RecurrenceDateFilter = new Enumeration('RecurrenceDateFilter', ['legalWorkday', 'legalHoliday']);
export type RecurrenceDateFilter = MemberOf<typeof RecurrenceDateFilter>;

/**
 * Positions count from Monday as 0, so 'su' is 6. `Date.getDay()` gives 0 for Sunday, so its
 * result cannot be used here as an index.
 */
export const Weekday = new Enumeration('Weekday', ['mo', 'tu', 'we', 'th', 'fr', 'sa', 'su']);
export type Weekday = MemberOf<typeof Weekday>;

/**
 * Positions start at 0: 'jan' is 0 and 'dec' is 11. A month number that counts from 1 needs 1
 * taken off before it is used as an index.
 */
export const Month = new Enumeration('Month', [
  'jan',
  'feb',
  'mar',
  'apr',
  'may',
  'jun',
  'jul',
  'aug',
  'sep',
  'oct',
  'nov',
  'dec',
]);
export type Month = MemberOf<typeof Month>;

export const ReminderTriggerType = new Enumeration('ReminderTriggerType', [
  'beforeStart',
  'afterStart',
  'beforeEnd',
  'absoluteTime',
]);
export type ReminderTriggerType = MemberOf<typeof ReminderTriggerType>;

export const ReminderAction = new Enumeration('ReminderAction', ['notification', 'email', 'audio', 'custom']);
export type ReminderAction = MemberOf<typeof ReminderAction>;

/**
 * 'none' is a member like the others and a non-empty string, so a test for truth does not tell an
 * ordinary item from a special one; compare with 'none'.
 */
export const SpecialEventType = new Enumeration('SpecialEventType', [
  'none',
  'anniversary',
  'birthday',
  'countdown',
]);
export type SpecialEventType = MemberOf<typeof SpecialEventType>;

export const HolidayType = new Enumeration('HolidayType', ['solar', 'lunar', 'remember', 'variation']);
export type HolidayType = MemberOf<typeof HolidayType>;

/**
 * Listed in rising order, so `indexOf` can serve to compare: 'high' gives 3, 'none' gives 0.
 */
export const TodoPriority = new Enumeration('TodoPriority', ['none', 'low', 'medium', 'high']);
export type TodoPriority = MemberOf<typeof TodoPriority>;

// Calendar accounts

export const CalendarAccountType = new Enumeration('CalendarAccountType', [
  'local',
  'caldav',
  'exchange',
  'google',
  'outlook',
  'subscription',
  'system',
]);
export type CalendarAccountType = MemberOf<typeof CalendarAccountType>;

export const SubscriptionReminderMode = new Enumeration('SubscriptionReminderMode', ['source', 'cvDefault']);
export type SubscriptionReminderMode = MemberOf<typeof SubscriptionReminderMode>;

// Cloud sync

export const SyncStatus = new Enumeration('SyncStatus', [
  'pending',
  'syncing',
  'synced',
  'failed',
  'localOnly',
]);
export type SyncStatus = MemberOf<typeof SyncStatus>;

export const SyncOperationType = new Enumeration('SyncOperationType', ['create', 'update', 'delete']);
export type SyncOperationType = MemberOf<typeof SyncOperationType>;

/**
 * Together with an id this names a record in `RecordChange`. Each member also has an entry in
 * `syncDataTypeCodes`, so a new kind that goes to the cloud needs a number there too.
 */
export const SyncEntityType = new Enumeration('SyncEntityType', [
  'event',
  'todo',
  'category',
  'record',
  'note',
  'arrange',
  'todoList',
  'todoTag',
  'recordCategory',
  'course',
  'noteGroup',
  'recordGroup',
  'recordTag',
]);
export type SyncEntityType = MemberOf<typeof SyncEntityType>;

/** The number by which the cloud names each kind of data. */
export const syncDataTypeCodes = {
  event: 1,
  todo: 2,
  category: 4,
  record: 5,
  arrange: 6,
  note: 7,
  todoList: 9,
  todoTag: 10,
  recordCategory: 11,
  course: 12,
  cycle: 13,
  noteGroup: 14,
  recordGroup: 15,
  recordTag: 16,
} as const;
/**
 * Wider than `SyncEntityType` by 'cycle'. The codes leave out 3 and 8 and follow another order, so
 * they must be looked up by name: 'note' is at position 4 above, but its code is 7.
 */
export type SyncDataType = keyof typeof syncDataTypeCodes;

/** The kinds of data that the user can exclude from cloud sync. */
export const CloudSyncModule = new Enumeration('CloudSyncModule', [
  'events',
  'todos',
  'notes',
  'records',
  'courses',
  'arrange',
  'cycle',
]);
/**
 * Not interchangeable with `SyncEntityType`: here it is 'events', there 'event'. Only 'arrange' is
 * spelled alike in both.
 */
export type CloudSyncModule = MemberOf<typeof CloudSyncModule>;

// Settings

export const AppThemeMode = new Enumeration('AppThemeMode', ['system', 'light', 'dark']);
export type AppThemeMode = MemberOf<typeof AppThemeMode>;

/**
 * `read` takes the number 1 for 'solid' but gives null for the text '1', since it compares strings
 * only with names and text forms.
 */
export const CalendarEventColorMode = new Enumeration('CalendarEventColorMode', ['soft', 'solid']);
export type CalendarEventColorMode = MemberOf<typeof CalendarEventColorMode>;

export const TrainTicketFontSize = new Enumeration('TrainTicketFontSize', ['small', 'medium', 'large']);
export type TrainTicketFontSize = MemberOf<typeof TrainTicketFontSize>;

/**
 * The first three members match `AppThemeMode` in name and position; those from position 3 on
 * exist for widgets only.
 */
export const WidgetTheme = new Enumeration('WidgetTheme', [
  'system',
  'light',
  'dark',
  'frost',
  'nightBlue',
  'mint',
]);
export type WidgetTheme = MemberOf<typeof WidgetTheme>;

export const TodoGroupType = new Enumeration('TodoGroupType', [
  'date',
  'priority',
  'list',
  'tag',
  'board',
  'quadrant',
]);
export type TodoGroupType = MemberOf<typeof TodoGroupType>;

export const TodoBoardGroupBy = new Enumeration('TodoBoardGroupBy', ['list', 'tag']);
export type TodoBoardGroupBy = MemberOf<typeof TodoBoardGroupBy>;

export const TodoBoardLayout = new Enumeration('TodoBoardLayout', ['lane', 'overview']);
export type TodoBoardLayout = MemberOf<typeof TodoBoardLayout>;

export const TodoBoardColumnSort = new Enumeration('TodoBoardColumnSort', ['manual', 'title', 'count']);
export type TodoBoardColumnSort = MemberOf<typeof TodoBoardColumnSort>;
