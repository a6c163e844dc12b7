import type { AssistantAbilities, AssistantService } from '../assistant.ts';
import type { BrowserAnswer, LoopbackName } from '../browser_sign_ins.ts';
import type { DeviceAbilities, OperatingSystem, ServerAddresses } from '../device.ts';
import type { DeviceCalendar, DeviceCalendarStep, SeenEvent } from '../device_calendars.ts';
import type { FileFolder, PickedFile } from '../files.ts';
import type { HttpRequest } from '../http.ts';
import type { PreferenceChanges, PreferenceValue } from '../preferences.ts';
import type { ReminderAbilities, ReminderPlan, ToldReminder, WindowRinging } from '../reminders.ts';
import type { DatabaseRepair, SqlErrorKind, SqlRow, SqlValue, Statement } from '../sqlite.ts';
import type { SqlTable } from '../sqlite_rows.ts';
import type { TrayAbilities, TrayPlace } from '../tray.ts';
import type { WindowRole } from '../windows.ts';

/**
 * The calls that a window makes to the host. Databases, transactions and requests are named by numbers that the window
 * chooses.
 */
export interface HostCalls {
  /**
   * The first call on each connection. After a break, the window says whether it was the owner, and of which data
   * folder.
   */
  enter(id: string, wasOwner: boolean, folder?: string): Promise<Welcome>;
  takeOver(): Promise<void>;
  sendToWindow(to: string, message: unknown): Promise<unknown>;
  rememberSize(width: number, height: number): Promise<void>;
  rememberCookies(cookies: string): Promise<void>;

  openDemo(preferences: PreferenceChanges): Promise<void>;
  closeDemo(): Promise<void>;

  writePreferences(changes: PreferenceChanges): Promise<void>;

  /**
   * Opens a file. Calls for the database may follow at once. A file of an older version is upgraded in the given
   * transaction.
   */
  openDatabase(database: number, name: string, version: number, transaction: number): Promise<void>;
  closeDatabase(database: number): Promise<void>;
  removeDatabase(name: string): Promise<void>;
  databaseExists(name: string): Promise<boolean>;
  vacuumDatabases(): Promise<void>;
  beginTransaction(database: number, transaction: number): Promise<void>;
  endTransaction(transaction: number, isCommit: boolean): Promise<void>;
  /** `runner` is the number of a database, or of a transaction that has begun. */
  runStatement(runner: number, sql: string, values?: readonly SqlValue[]): Promise<SqlTable>;
  /** Runs all of these statements, or none. */
  runStatements(runner: number, statements: readonly Statement[]): Promise<readonly SqlTable[]>;

  readFile(folder: FileFolder, path: string): Promise<Uint8Array | null>;
  writeFile(folder: FileFolder, path: string, bytes: Uint8Array): Promise<void>;
  appendToFile(folder: FileFolder, path: string, bytes: Uint8Array): Promise<void>;
  renameFile(folder: FileFolder, from: string, to: string): Promise<void>;
  removeFile(folder: FileFolder, path: string): Promise<void>;
  listFiles(folder: FileFolder, path?: string): Promise<readonly string[]>;

  /** Sends a piece of a body that is too large for one message. `sendRequest` brings the last piece. */
  sendAhead(request: number, piece: Uint8Array): Promise<void>;
  sendRequest(request: number, content: Omit<HttpRequest, 'signal'>): Promise<ResponseHead>;
  /** The next piece of the answer; null at its end. */
  readResponse(request: number): Promise<Uint8Array | null>;
  cancelRequest(request: number): Promise<void>;

  readSecret(key: string): Promise<string | null>;
  writeSecret(key: string, value: string): Promise<void>;
  removeSecret(key: string): Promise<void>;

  openLink(address: string): Promise<boolean>;
  signInWithBrowser(address: string, name?: LoopbackName): Promise<BrowserAnswer | null>;
  giveUpSignIns(): Promise<void>;

  readReminderPlan(): Promise<ReminderPlan | null>;
  replaceReminderPlan(plan: ReminderPlan): Promise<void>;
  snoozeReminder(id: string): Promise<void>;
  settleReminders(ids: readonly string[]): Promise<void>;
  findKnownReminders(ids: readonly string[]): Promise<readonly string[]>;
  takeRinging(taken: WindowRinging): Promise<void>;
  findReminderAbilities(): Promise<ReminderAbilities>;

  /** Takes a link that was opened outside the app. Only the owner of the data gets one. */
  takeLink(): Promise<string | null>;
  takeFile(): Promise<PickedFile | null>;
  settleFile(): Promise<void>;

  startAssistant(): Promise<AssistantService>;
  findAssistantAbilities(): Promise<AssistantAbilities>;
  prepareAssistant(): Promise<AssistantAbilities>;

  findTrayAbilities(): Promise<TrayAbilities>;
  startAtLogIn(isWanted: boolean): Promise<void>;

  hasDeviceCalendars(): Promise<boolean>;
  listDeviceCalendars(): Promise<readonly DeviceCalendar[]>;
  readDeviceEvents(calendar: string, uid?: string): Promise<readonly string[]>;
  readDeviceTimeZone(calendar: string, name: string): Promise<string | null>;
  writeDeviceEvents(
    calendar: string,
    steps: readonly DeviceCalendarStep[],
    seen?: SeenEvent,
  ): Promise<boolean>;

  readOldDatabase(name: string): Promise<readonly SqlRow[] | null>;
  finishOldDatabase(name: string, isKept: boolean): Promise<void>;
}

export interface Welcome {
  /** Identifies the data folder that is shown, since the host may show another one later. */
  readonly folder: string;
  readonly role: WindowRole;
  readonly isDemo: boolean;
  readonly saveProblem: SqlErrorKind | null;
  readonly servers: ServerAddresses;
  readonly system: OperatingSystem;
  readonly abilities: DeviceAbilities;
  readonly repairs: readonly DatabaseRepair[];
  readonly preferences: Readonly<Record<string, PreferenceValue>>;
  readonly told: readonly ToldReminder[];
  readonly reminderCapacity: number;
  readonly oldDatabases: readonly string[];
}

export interface ResponseHead {
  readonly status: number;
  readonly headers: readonly (readonly [string, readonly string[]])[];
}

/** The calls that the host makes to a window. */
export interface WindowCalls {
  changeRole(role: WindowRole): Promise<void>;
  /** Tells the window to load its page again: another data folder is shown from now on. */
  startAnew(): Promise<void>;
  /** Asks the window to finish its writes, before the role of the owner goes to another one. */
  finishWrites(): Promise<void>;
  answer(message: unknown, from: string): Promise<unknown>;
  changePreferences(changes: PreferenceChanges): Promise<void>;
  changeRepairs(repairs: readonly DatabaseRepair[]): Promise<void>;
  changeTold(told: readonly ToldReminder[]): Promise<void>;
  /** Tells that links or files are waiting. */
  tellArrival(): Promise<void>;
  /** Tells of a press on the tray icon. Like the next call, it goes only to the owner of the data. */
  trayPressed(place: TrayPlace | null): Promise<void>;
  mayQuit(): Promise<boolean>;
  /** Has the window upgrade a file, within `openDatabase` and its transaction. */
  upgradeDatabase(database: number, from: number): Promise<void>;
}
