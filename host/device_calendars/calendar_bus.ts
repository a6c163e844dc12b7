import { DBusError, Message, type MessageBus, type Variant } from 'dbus-next';
import { TimeLimitError, withTimeLimit } from '../../src/base/async/time_limit.ts';
import type { Clock } from '../../src/base/time/clock.ts';
import type {
  DeviceCalendar,
  DeviceCalendarStep,
  DeviceCalendars,
  SeenEvent,
} from '../../src/platform/device_calendars.ts';
import { CalendarSource } from './calendar_source.ts';

type Ask = (method: string, signature?: string, ...values: unknown[]) => Promise<readonly unknown[]>;
type Properties = Readonly<Record<string, Variant | undefined>>;

const bus = 'org.freedesktop.DBus';
const server = 'org.gnome.evolution.dataserver';

interface Asked {
  readonly clock: Pick<Clock, 'after' | 'instant'>;
  /** When nobody waits for an answer any more. */
  readonly end: number;
  /** Such as "zh_CN". */
  readonly language: string;
}

/** Evolution's data server, in which GNOME and other desktops keep their calendars. It starts when it is asked. */
export class CalendarBus implements DeviceCalendars {
  private readonly calls: Promise<unknown>[] = [];

  constructor(
    private readonly session: Pick<MessageBus, 'call'>,
    private readonly asked: Asked,
  ) {}

  /** Asks without starting the server. */
  async areThere(): Promise<boolean> {
    return (await this.findName('Calendar')) !== undefined;
  }

  async list(): Promise<readonly DeviceCalendar[]> {
    const sources = await this.findSources();
    return Promise.all(
      sources.map(async source => ({
        id: source.id,
        name: source.nameIn(this.asked.language),
        color: source.color,
        address: source.address,
        state: await this.stateOf(source.id),
      })),
    );
  }

  async readEvents(calendar: string, uid?: string): Promise<readonly string[]> {
    const ask = await this.open(calendar);
    if (uid !== undefined) return readEvent(ask, uid);
    if (!(await this.stateOf(calendar))) throw new Error('Nobody knows yet what is in this calendar');
    const [texts] = await ask('GetObjectList', 's', '#t');
    return texts as readonly string[];
  }

  async readTimeZone(calendar: string, name: string): Promise<string | null> {
    const ask = await this.open(calendar);
    const [text = null] = await unless('missing', ask('GetTimezone', 's', name));
    return text as string | null;
  }

  async write(calendar: string, steps: readonly DeviceCalendarStep[], seen?: SeenEvent): Promise<boolean> {
    const ask = await this.open(calendar);
    if (seen && (await readEvent(ask, seen.uid)).join('') !== seen.events.join('')) return false;
    for (const step of steps) {
      switch (step.kind) {
        case 'addTimeZone':
          await ask('AddTimezone', 's', step.text);
          break;
        case 'create': {
          const [made] = await unless('taken', ask('CreateObjects', 'asu', [step.text], 0));
          if (!made) return false;
          break;
        }
        case 'change':
          await ask('ModifyObjects', 'assu', [step.text], 'all', 0);
          break;
        case 'changeDay':
          await ask('ModifyObjects', 'assu', [step.text], 'this', 0);
          break;
        case 'remove': {
          const { uid, day } = step;
          const scope = day === '' ? 'all' : 'this';
          await unless('missing', ask('RemoveObjects', 'a(ss)su', [[uid, day]], scope, 0));
        }
      }
    }
    return true;
  }

  /** Waits for all answers, also those that nobody wants any more. */
  async whenAnswered(): Promise<void> {
    await Promise.allSettled(this.calls);
  }

  private async stateOf(calendar: string): Promise<DeviceCalendar['state']> {
    try {
      const ask = await this.open(calendar);
      const [properties] = await ask(`${bus}.Properties.GetAll`, 's', `${server}.Calendar`);
      const { Revision, Writable } = properties as Properties;
      // What a server has was not fetched yet, and an empty list would mean nothing.
      if (!Revision?.value) return null;
      // The birthdays of contacts always have this one, which tells nothing of changes.
      const revision = Revision.value === '0' ? '' : String(Revision.value);
      return { revision, isWritable: Writable?.value === true };
    } catch (error) {
      console.warn(`[CalendarBus] ${calendar}: ${describeDeviceCalendarError(error)}`);
      return null;
    }
  }

  /** The calendars that are switched on. */
  private async findSources(): Promise<readonly CalendarSource[]> {
    const ask = await this.reach('Sources', 'SourceManager');
    const [objects] = await ask(`${bus}.ObjectManager.GetManagedObjects`);
    const found = Object.values(objects as Record<string, Record<string, Properties>>);
    const sources = found.flatMap(faces => {
      const { UID, Data } = faces[`${server}.Source`] ?? {};
      return UID && Data ? new CalendarSource(UID.value, Data.value) : [];
    });
    const byId = new Map(sources.map(source => [source.id, source]));
    // An account is switched off with all that it has.
    const isOn = (source: CalendarSource | undefined): boolean =>
      !source || (source.isSwitchedOn && isOn(byId.get(source.parent)));
    return sources.filter(source => source.isCalendar && isOn(source));
  }

  /** Opens a calendar, which is closed when the connection ends. */
  private async open(calendar: string): Promise<Ask> {
    const askFactory = await this.reach('Calendar', 'CalendarFactory');
    const [path, name] = await askFactory(`${server}.CalendarFactory.OpenCalendar`, 's', calendar);
    const ask = this.asker(String(name), String(path));
    await ask(`${server}.Calendar.Open`);
    return (method, ...values) =>
      ask(method.includes('.') ? method : `${server}.Calendar.${method}`, ...values);
  }

  private async reach(kind: string, object: string): Promise<Ask> {
    const name = await this.findName(kind);
    if (name === undefined) throw new Error('The desktop keeps no calendars');
    return this.asker(name, `${pathOf(server)}/${object}`);
  }

  /** The name of a part of the server. It ends with a number, another one in each version. */
  private async findName(kind: string): Promise<string | undefined> {
    const [names] = await this.asker(bus, pathOf(bus))(`${bus}.ListActivatableNames`);
    return (names as readonly string[]).find(name => name.startsWith(`${server}.${kind}`));
  }

  private asker(destination: string, path: string): Ask {
    return async (method, signature = '', ...body) => {
      const [, face = '', member = ''] = /^(.*)\.(\w+)$/.exec(method) ?? [];
      const { clock, end } = this.asked;
      const left = end - clock.instant;
      if (left <= 0) throw new TimeLimitError('Too late');
      const call = this.session.call(
        new Message({ destination, path, interface: face, member, signature, body }),
      );
      this.calls.push(call);
      return (await withTimeLimit(clock, left, call))?.body ?? [];
    };
  }
}

/** The texts of an event and of its changed days: such a series comes as a whole file. */
async function readEvent(ask: Ask, uid: string): Promise<readonly string[]> {
  const [text = ''] = await unless('missing', ask('GetObject', 'ss', uid, ''));
  return String(text).match(/^BEGIN:VEVENT\r?$[\s\S]*?^END:VEVENT\r?\n/gm) ?? [];
}

const harmlessErrors = {
  missing: /_2dcal_2dclient_2derror_2dquark\.Code1$/,
  taken: /_2dcal_2dclient_2derror_2dquark\.Code4$/,
};

/** The answer. It is empty when this is what is wrong with the event. */
async function unless(
  kind: keyof typeof harmlessErrors,
  answer: Promise<readonly unknown[]>,
): Promise<readonly unknown[]> {
  try {
    return await answer;
  } catch (error) {
    if (error instanceof DBusError && harmlessErrors[kind].test(error.type)) return [];
    throw error;
  }
}

/** What the server says of an error, with its number. */
export function describeDeviceCalendarError(error: unknown): string {
  if (!(error instanceof DBusError)) return String(error);
  const [, code] = /\.Code(\d+)$/.exec(error.type) ?? [];
  return code === undefined ? error.text : `[${code}] ${error.text}`;
}

function pathOf(name: string): string {
  return `/${name.replaceAll('.', '/')}`;
}
