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

/** Addresses of servers that were given when the app was started, in place of the usual ones. */
export interface ServerAddresses {
  readonly forecast?: string | undefined;
  readonly airQuality?: string | undefined;
  /** A weather server that answers in the form of the app itself. */
  readonly weather?: string | undefined;
  /** The address of the public list of days off. Empty: nobody is asked. */
  readonly daysOff?: string | undefined;
  /** The service for accounts, without a slash at its end. There is no usual one: without it the app works alone. */
  readonly service?: string | undefined;
  /** Servers that read pictures and understand recordings, in place of the service of the assistant. */
  readonly pictures?: string | undefined;
  readonly recordings?: string | undefined;
  /** The token without which the server for usage reports takes none. */
  readonly reportToken?: string | undefined;
  /** Where users report an answer of the assistant that should not have been given. */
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

/** The system with its version and kind of processor, such as "linux", "6.1.0" and "x64". */
export interface OperatingSystem {
  readonly name: string;
  readonly version: string;
  readonly processor: string;
}

/** What one device can do and another one cannot. Pages offer only what is there. */
export interface DeviceAbilities {
  /**
   * Whether requests can go to any server, and not only to the app's own service and to servers that answer every page.
   */
  readonly otherServers: boolean;
  /** Whether reminders ring until they are stopped, and with tones of the user's own, also while the app is closed. */
  readonly ringsWhenClosed: boolean;
  /** Whether the assistant works without an account. */
  readonly ownAssistant: boolean;
  /**
   * Whether stored data are safe. A browser may clear them when it needs the room, unless it has agreed to keep them.
   */
  readonly keepsData: boolean;
}

export const allAbilities: DeviceAbilities = {
  otherServers: true,
  ringsWhenClosed: true,
  ownAssistant: true,
  keepsData: true,
};

/** All that the app asks of the device it runs on. */
export interface Device {
  /** Whether examples are shown in place of the user's own data. */
  readonly isDemo: boolean;
  readonly demoSession: DemoSession;
  /** Why nothing can be saved, when that was known as the window opened. All that is stored can still be read. */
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
