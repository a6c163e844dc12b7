import type { NoticeText, RingAnswers, Ringer } from '../../device/reminders/host_reminders.ts';
import { ChangeNotifier, ValueNotifier } from '../../src/base/change/change_notifier.ts';
import type { Cancel } from '../../src/base/time/clock.ts';
import { setDeviceTimeZone } from '../../src/base/time/device_zone.ts';
import type { ZoneRules } from '../../src/base/time/zone_rules.ts';
import type { Clipboard, ClipboardContent } from '../../src/platform/clipboard.ts';
import type { DemoSession } from '../../src/platform/demo_session.ts';
import type { PickedFile, PickOptions, UserFiles } from '../../src/platform/files.ts';
import type { Links } from '../../src/platform/links.ts';
import { harmlessAddress } from '../../src/platform/links.ts';
import type { Microphone, OpenMicrophone } from '../../src/platform/microphone.ts';
import type { PositionAnswer, Positions } from '../../src/platform/position.ts';
import type { PreferenceChanges } from '../../src/platform/preferences.ts';
import type {
  PlannedReminder,
  ReminderAbilities,
  ReminderPlan,
  WindowRinging,
} from '../../src/platform/reminders.ts';
import type { WindowFrame } from '../../src/platform/remote/remote_windows.ts';
import type { TimeZonePort } from '../../src/platform/time_zone.ts';
import type { Tray, TrayAbilities, TrayPlace } from '../../src/platform/tray.ts';
import type { Windows } from '../../src/platform/windows.ts';

/** The only window there is. What it sends to the owner it answers itself. */
export class SingleWindow implements Windows {
  readonly id = 'window-1';
  readonly role = 'owner';
  readonly roleChanges = new ChangeNotifier();
  readonly isConnected = new ValueNotifier(true);
  title = '';
  isClosed = false;
  private handler: ((message: unknown, from: string) => Promise<unknown>) | null = null;

  async takeOver(): Promise<void> {}

  beforeHandOver(): Cancel {
    return () => {};
  }

  async send(to: string, message: unknown): Promise<unknown> {
    if (!this.handler || (to !== 'owner' && to !== this.id)) throw new Error(`No window ${to} answers`);
    return structuredClone(await this.handler(structuredClone(message), this.id));
  }

  answer(handler: (message: unknown, from: string) => Promise<unknown>): Cancel {
    this.handler = handler;
    return () => {
      if (this.handler === handler) this.handler = null;
    };
  }

  setTitle(title: string): void {
    this.title = title;
  }

  close(): void {
    this.isClosed = true;
  }

  async restart(): Promise<void> {}
}

/** For a window that has no page. */
export const frameOfNothing: WindowFrame = {
  setTitle() {},
  close() {},
  reload() {},
  listenForSize() {},
  listenForCookies() {},
};

/** Notes what the folder of the examples would begin with; null when there is none. */
export class TestDemoSession implements DemoSession {
  preferences: PreferenceChanges | null = null;

  async open(preferences: PreferenceChanges): Promise<void> {
    this.preferences = preferences;
  }

  async close(): Promise<void> {
    this.preferences = null;
  }
}

export class TestTimeZone implements TimeZonePort {
  readonly changes = new ChangeNotifier();

  constructor(private rules: ZoneRules) {
    setDeviceTimeZone(rules);
  }

  /** As when the user travels. */
  set(rules: ZoneRules): void {
    this.rules = rules;
    setDeviceTimeZone(rules);
    this.changes.notify();
  }

  async currentName(): Promise<string> {
    return this.rules.name;
  }

  async availableNames(): Promise<readonly string[]> {
    return Intl.supportedValuesOf('timeZone');
  }
}

export class MemoryClipboard implements Clipboard {
  content: ClipboardContent | null = null;
  copiedHere = '';

  canBeWatched = async () => true;

  async read(): Promise<ClipboardContent | null> {
    return this.content;
  }

  async write(content: ClipboardContent): Promise<void> {
    this.copiedHere = content.text;
    this.content = content;
  }
}

export class TestUserFiles implements UserFiles {
  /** What the user will pick; nothing cancels. */
  picked: readonly PickedFile[] = [];
  readonly saved: PickedFile[] = [];
  canTakePhotos = false;

  async pick(_options?: PickOptions): Promise<readonly PickedFile[]> {
    return this.picked;
  }

  async save(name: string, bytes: Uint8Array, type = ''): Promise<boolean> {
    this.saved.push({ name, bytes, type });
    return true;
  }
}

/** Notes what would have been opened. */
export class TestLinks implements Links {
  readonly opened: string[] = [];
  /** What the user does on an opened page: `fetch` goes wherever that leads. */
  visit: (address: string) => unknown = () => {};

  async open(address: string): Promise<boolean> {
    if (harmlessAddress(address) === null) return false;
    this.opened.push(address);
    this.visit(address);
    return true;
  }
}

/** A device that has no position until a test gives it one. */
export class TestPositions implements Positions {
  answer: PositionAnswer | Promise<PositionAnswer> = 'none';
  /** Whether the user has allowed it already. Else only who may ask gets the answer. */
  isAllowed = false;

  async find({ mayAsk }: { readonly mayAsk: boolean }): Promise<PositionAnswer> {
    return this.isAllowed || mayAsk ? this.answer : 'refused';
  }
}

/** Records silence, as long as the test says. */
export class TestMicrophone implements Microphone {
  isMissing = false;
  /** What the user says when asked. */
  answer: Promise<'allowed' | 'refused'> | 'allowed' | 'refused' = 'allowed';
  /** Samples that come when it is closed. */
  heard = 16_000;
  /** How many recordings have not been freed. */
  openCount = 0;

  async isThere(): Promise<boolean> {
    return !this.isMissing;
  }

  async open(): Promise<OpenMicrophone | 'refused'> {
    if (this.isMissing) throw new Error('There is no microphone');
    if ((await this.answer) === 'refused') return 'refused';
    this.openCount++;
    const free = () => void this.openCount--;
    return {
      finish: async () => {
        free();
        return new Float32Array(this.heard);
      },
      cancel: free,
    };
  }
}

/** A desktop with a tray. */
export class TestTray implements Tray {
  icon = true;
  startsAtLogIn: boolean | null = false;
  /** Presses the icon. */
  press: (place: TrayPlace | null) => void = () => {};

  async abilities(): Promise<TrayAbilities> {
    return { icon: this.icon, startsAtLogIn: this.startsAtLogIn };
  }

  listen(pressed: (place: TrayPlace | null) => void): Cancel {
    this.press = pressed;
    return () => {
      this.press = () => {};
    };
  }

  async startAtLogIn(isWanted: boolean): Promise<void> {
    this.startsAtLogIn = isWanted;
  }

  answerQuit(): void {}
}

interface Rung {
  readonly reminder: PlannedReminder;
  readonly sound: string | null;
  /** What the user may press on its notice. */
  readonly answers: RingAnswers;
}

/** Notes what would have been heard. */
export class TestRinger implements Ringer {
  readonly rung: Rung[] = [];
  readonly missed: NoticeText[] = [];
  taken: WindowRinging | null = null;

  ring(reminder: PlannedReminder, { sound }: ReminderPlan, answers: RingAnswers): void {
    this.rung.push({ reminder, sound, answers });
  }

  tellMissed(_ids: readonly string[], notice: NoticeText): void {
    this.missed.push(notice);
  }

  silence(): void {}

  leaveToWindow(taken: WindowRinging): void {
    this.taken = taken;
  }

  async abilities(): Promise<ReminderAbilities> {
    return { notices: true, alarms: true };
  }
}
