import type {
  DeviceCalendar,
  DeviceCalendarStep,
  DeviceCalendars,
  SeenEvent,
} from '../../src/platform/device_calendars.ts';

interface KeptCalendar extends Omit<DeviceCalendar, 'id' | 'state'> {
  readonly isWritable: boolean;
  readonly isOpen: boolean;
}

/** The calendars of a desktop, which has none until a test makes one. */
export class TestCalendars implements DeviceCalendars {
  /** Lost: it is done, and nobody says so. */
  mannerOf: () => 'pass' | 'lost' | 'silent' = () => 'pass';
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

  /** The lines of a VEVENT, in place of what is there by the same name. */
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
        state: isOpen ? { revision: `${changes}`, isWritable } : null,
      })),
    );
  }

  async readEvents(calendar: string, uid?: string): Promise<readonly string[]> {
    return this.answer(() =>
      this.textsOf(calendar).filter(text => uid === undefined || nameOf(text).uid === uid),
    );
  }

  async readTimeZone(): Promise<string | null> {
    return null;
  }

  async write(calendar: string, steps: readonly DeviceCalendarStep[], seen?: SeenEvent): Promise<boolean> {
    return this.answer(() => {
      const now = this.textsOf(calendar).filter(text => nameOf(text).uid === seen?.uid);
      if (seen && now.join('') !== seen.events.join('')) return false;
      this.written.push(...steps);
      return steps.every(step => this.take(calendar, step));
    });
  }

  private take(calendar: string, step: DeviceCalendarStep): boolean {
    if (step.kind === 'addTimeZone') return true;
    const { uid, day } = step.kind === 'remove' ? step : nameOf(step.text);
    const texts = this.textsOf(calendar);
    const isOwn = (text: string) => nameOf(text).uid === uid;
    if (step.kind === 'create' && texts.some(isOwn)) return false;
    if (step.kind === 'change' && !texts.some(isOwn)) throw new Error('[1] Object not found');
    const isAll = step.kind === 'remove' && day === '';
    const others = texts.filter(text => !isOwn(text) || (!isAll && nameOf(text).day !== day));
    this.texts.set(calendar, step.kind === 'remove' ? others : [...others, step.text]);
    this.changes++;
    return true;
  }

  private answer<T>(act: () => T): T {
    const manner = this.mannerOf();
    if (manner !== 'silent') {
      const answer = act();
      if (manner === 'pass') return answer;
    }
    throw new Error('Message recipient disconnected from message bus without replying');
  }
}

function nameOf(text: string): { readonly uid: string; readonly day: string } {
  const find = (name: string) => new RegExp(`^${name}(?:;[^:]*)?:(.*)$`, 'm').exec(text)?.[1]?.trim() ?? '';
  return { uid: find('UID'), day: find('RECURRENCE-ID') };
}
