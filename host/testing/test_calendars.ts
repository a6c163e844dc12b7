import type {
  DeviceCalendar,
  DeviceCalendarStep,
  DeviceCalendars,
  SeenEvent,
} from '../../src/platform/device_calendars.ts';
import { HttpError } from '../../src/platform/http.ts';

interface KeptCalendar extends Omit<DeviceCalendar, 'id' | 'state'> {
  readonly isWritable: boolean;
  readonly isOpen: boolean;
}

/** The calendars of a desktop, which has none until a test makes one. */
export class TestCalendars implements DeviceCalendars {
  /** How the desktop answers. Lost: a change is done, and nobody says so. Broken: only the first half of it is done. */
  mannerOf: () => 'pass' | 'lost' | 'broken' | 'silent' = () => 'pass';
  /** What the app has written. */
  readonly written: DeviceCalendarStep[] = [];
  private readonly calendars = new Map<string, KeptCalendar>();
  private readonly texts = new Map<string, readonly string[]>();
  private changes = 0;

  make(id: string, values: Partial<KeptCalendar> = {}): void {
    const usual = { name: id, color: '#3584e4', address: '', isWritable: true, isOpen: true };
    this.calendars.set(id, { ...usual, ...this.calendars.get(id), ...values });
  }

  removeCalendar(id: string): void {
    this.calendars.delete(id);
  }

  /** Puts an event there by the lines of its VEVENT, in place of one with the same name. */
  put(calendar: string, ...lines: readonly string[]): void {
    this.take(calendar, {
      kind: 'changeDay',
      text: ['BEGIN:VEVENT', ...lines, 'END:VEVENT', ''].join('\r\n'),
    });
  }

  remove(calendar: string, uid: string, day = ''): void {
    this.take(calendar, { kind: 'remove', uid, day });
  }

  textsOf(calendar: string): readonly string[] {
    return this.texts.get(calendar) ?? [];
  }

  async areThere(): Promise<boolean> {
    return this.calendars.size > 0;
  }

  async list(): Promise<readonly DeviceCalendar[]> {
    const { changes } = this;
    return this.answer(() =>
      [...this.calendars].map(([id, { isOpen, isWritable, ...calendar }]) => ({
        ...{ id, ...calendar },
        // Without a revision, as the calendar of birthdays, which are made from contacts.
        state: isOpen ? { revision: isWritable ? `${changes}` : '', isWritable } : null,
      })),
    );
  }

  async readEvents(calendar: string, uid?: string): Promise<readonly string[]> {
    if (!this.calendars.get(calendar)?.isOpen) throw new Error('Nobody knows what is in this calendar');
    return this.answer(() =>
      this.textsOf(calendar).filter(text => uid === undefined || nameOf(text).uid === uid),
    );
  }

  async readTimeZone(): Promise<string | null> {
    return null;
  }

  async write(calendar: string, steps: readonly DeviceCalendarStep[], seen?: SeenEvent): Promise<boolean> {
    return this.answer(manner => {
      const now = this.textsOf(calendar).filter(text => nameOf(text).uid === seen?.uid);
      if (seen && now.join('') !== seen.events.join('')) return false;
      const done = manner === 'broken' ? steps.slice(0, Math.ceil(steps.length / 2)) : steps;
      this.written.push(...done);
      return done.every(step => this.take(calendar, step));
    });
  }

  private take(calendar: string, step: DeviceCalendarStep): boolean {
    const texts = textsAfter(this.textsOf(calendar), step);
    if (texts) this.texts.set(calendar, texts);
    this.changes++;
    return texts !== null;
  }

  private answer<T>(act: (manner: string) => T): T {
    const manner = this.mannerOf();
    if (manner !== 'silent') {
      const answer = act(manner);
      if (manner === 'pass') return answer;
    }
    throw new HttpError('closed', 'Message recipient disconnected from message bus without replying');
  }
}

/** The events after a change. Null when a new one is there already. */
function textsAfter(texts: readonly string[], step: DeviceCalendarStep): readonly string[] | null {
  if (step.kind === 'addTimeZone') return texts;
  const { uid, day } = step.kind === 'remove' ? step : nameOf(step.text);
  const own = texts.filter(text => nameOf(text).uid === uid);
  const others = texts.filter(text => !own.includes(text));
  if (step.kind === 'create' && own.length > 0) return null;
  if (step.kind === 'change' && own.length === 0) throw new Error('[1] Object not found');
  if (step.kind === 'remove' && day === '') return others;
  const former = own.find(text => nameOf(text).day === day);
  const rest = own.filter(text => text !== former);
  if (step.kind !== 'remove') return [...others, ...rest, step.text];
  // A series leaves out the changed day that goes.
  const [line = ''] = /^RECURRENCE-ID.*\n/m.exec(former ?? '') ?? [];
  const excluded = line.replace('RECURRENCE-ID', 'EXDATE');
  const withoutDay = (text: string) =>
    nameOf(text).day === '' ? text.replace('END:VEVENT', `${excluded}END:VEVENT`) : text;
  return [...others, ...rest.map(withoutDay)];
}

function nameOf(text: string): { readonly uid: string; readonly day: string } {
  const find = (name: string) => new RegExp(`^${name}(?:;[^:]*)?:(.*)$`, 'm').exec(text)?.[1]?.trim() ?? '';
  return { uid: find('UID'), day: find('RECURRENCE-ID') };
}
