import { isJsonObject } from '../../base/text/json_object.ts';
import type { Device } from '../../platform/device.ts';

/**
 * Tells the reminders of an item from others: a number for all days that are alike, the time of the first, and how many days
 * after it the others come.
 */
export type ReminderMarks = readonly (readonly number[])[];

const dayMs = 86_400_000;

/** What the service has of an item. */
export interface AcceptedItem {
  readonly type: string;
  /** Null: a request has left, and nobody knows what came of it. */
  readonly told: ReminderMarks | null;
}

/** By their ids. */
export type AcceptedItems = ReadonlyMap<string, AcceptedItem>;

/**
 * The list that the service has of this device. What is about to change is noted before the request leaves: whatever
 * becomes of the app, the next look finds it.
 */
export class AcceptedReminders {
  private readonly key: string;

  constructor(
    private readonly device: Pick<Device, 'clock' | 'preferences'>,
    userId: number,
  ) {
    this.key = `reminder_window_accepted_${userId}`;
  }

  /** What cannot be read was never there: everything is told again. */
  read(): AcceptedItems {
    try {
      const json: unknown = JSON.parse(this.device.preferences.getString(this.key) ?? '{}');
      const items = isJsonObject(json) ? (Object.entries(json) as [string, AcceptedItem][]) : [];
      // Earlier versions did not ask whether the service knows all days of a series.
      return new Map(items.map(([id, { type, told = null }]) => [id, { type, told }]));
    } catch {
      return new Map();
    }
  }

  /** A request about them is about to leave. */
  open(items: AcceptedItems): Promise<void> {
    return this.note(new Map([...items].map(([id, { type }]) => [id, { type, told: null }])));
  }

  /** What has no reminders ahead is forgotten here, as the service does. */
  async note(items: AcceptedItems): Promise<void> {
    const all = [...new Map([...this.read(), ...items])];
    const left = all.filter(([, { told }]) => !told || this.ahead(told).length > 0);
    await this.device.preferences.write({
      [this.key]: left.length > 0 ? JSON.stringify(Object.fromEntries(left)) : null,
    });
  }

  has(item: AcceptedItem | undefined, wanted: ReminderMarks): boolean {
    if (item?.told === null) return false;
    const marks = new Map(this.ahead(item?.told ?? []));
    const ahead = this.ahead(wanted);
    return marks.size === ahead.length && ahead.every(([time, mark]) => marks.get(time) === mark);
  }

  /** Each time with its mark. */
  private ahead(marks: ReminderMarks): readonly (readonly [number, number])[] {
    const { instant } = this.device.clock;
    return marks.flatMap(([mark = 0, first = 0, ...days]) =>
      [0, ...days].map(day => [first + day * dayMs, mark] as const).filter(([time]) => time > instant),
    );
  }
}
