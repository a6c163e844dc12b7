import type { Clock } from '../base/time/clock.ts';
import type { Assistant } from './assistant.ts';
import type { BrowserSignIns } from './browser_sign_ins.ts';
import type { Clipboard } from './clipboard.ts';
import type { DemoSession } from './demo_session.ts';
import type { DeviceCalendars } from './device_calendars.ts';
import type { AppFiles, UserFiles } from './files.ts';
import type { Http } from './http.ts';
import type { Launches } from './launches.ts';
import type { Links } from './links.ts';
import type { Microphone } from './microphone.ts';
import type { OldDatabases } from './old_databases.ts';
import type { Positions } from './position.ts';
import type { Preferences } from './preferences.ts';
import type { Reminders } from './reminders.ts';
import type { Secrets } from './secrets.ts';
import type { Databases, SqlErrorKind } from './sqlite.ts';
import type { TimeZonePort } from './time_zone.ts';
import type { Tray } from './tray.ts';
import type { Windows } from './windows.ts';

/** Where the app was told to look for these when it was started, in place of the usual address. */
export interface ServerAddresses {
  readonly forecast?: string | undefined;
  readonly airQuality?: string | undefined;
  /** One that answers in the form of the app itself. */
  readonly weather?: string | undefined;
  /** Of the public list of days off. Empty: nobody is asked. */
  readonly daysOff?: string | undefined;
  /** That of accounts, without a slash at its end. There is no usual one: without it the app is alone. */
  readonly service?: string | undefined;
  /** Whoever reads pictures, and who understands recordings, in place of the service of the assistant. */
  readonly pictures?: string | undefined;
  readonly recordings?: string | undefined;
  /** That service counts what is done only for those who know it. */
  readonly reportToken?: string | undefined;
  /** Who hears of an answer of the assistant that should not have been given. */
  readonly feedbackEmail?: string | undefined;
  readonly outlookClientId?: string | undefined;
  readonly outlookSignIn?: string | undefined;
  readonly outlookApi?: string | undefined;
  readonly googleClientId?: string | undefined;
  readonly googleClientSecret?: string | undefined;
  readonly googleSignIn?: string | undefined;
  readonly googleToken?: string | undefined;
  readonly googleApi?: string | undefined;
}

/** Such as "linux", "6.1.0" and "x64". */
export interface OperatingSystem {
  readonly name: string;
  readonly version: string;
  readonly processor: string;
}

/** What one device can do and another one not. Pages offer only what there is. */
export interface DeviceAbilities {
  /** Any server can be asked, and not only the own service and those that let every page ask them. */
  readonly otherServers: boolean;
  /** Reminders ring until they are stopped, and with tones of the user's own, also while the app is closed. */
  readonly ringsWhenClosed: boolean;
  /** There is an assistant also without an account. */
  readonly ownAssistant: boolean;
  /** What is stored stays. A browser may clear it when it needs the room, unless it has agreed to keep it. */
  readonly keepsData: boolean;
}

export const allAbilities: DeviceAbilities = {
  otherServers: true,
  ringsWhenClosed: true,
  ownAssistant: true,
  keepsData: true,
};

/** All that the system asks of the device it runs on. */
export interface Device {
  /** There are examples in place of the user's own data, to try the app out. */
  readonly isDemo: boolean;
  readonly demoSession: DemoSession;
  /** Why nothing can be saved, when that was known already as the window opened. All that is stored can be read. */
  readonly saveProblem: SqlErrorKind | null;
  readonly servers: ServerAddresses;
  readonly system: OperatingSystem;
  readonly abilities: DeviceAbilities;
  readonly preferences: Preferences;
  readonly databases: Databases;
  readonly files: AppFiles;
  readonly userFiles: UserFiles;
  readonly http: Http;
  readonly secrets: Secrets;
  readonly windows: Windows;
  readonly clock: Clock;
  readonly timeZone: TimeZonePort;
  readonly clipboard: Clipboard;
  readonly links: Links;
  readonly browserSignIns: BrowserSignIns;
  readonly reminders: Reminders;
  readonly launches: Launches;
  readonly positions: Positions;
  readonly microphone: Microphone;
  readonly assistant: Assistant;
  readonly tray: Tray;
  readonly deviceCalendars: DeviceCalendars;
  readonly oldDatabases: OldDatabases;
}
