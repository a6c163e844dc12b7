import { isJsonObject } from '../../base/text/json_object.ts';
import type { Device } from '../../platform/device.ts';

/**
 * What tells the reminders of an item from others. Each entry is for days that are alike: a number for what they have
 * in common, the time of the first, and how many days after it the others come.
 */
export type ReminderMarks = readonly (readonly number[])[];

const dayMs = 86_400_000;

/** What the service has of an item. */
export interface AcceptedItem {
  readonly type: string;
  /** Null when a request has left, and nobody knows what came of it. */
  readonly told: ReminderMarks | null;
}

/** Items by their ids. */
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

  /** Reads the list. One that cannot be read counts as empty: everything is told again. */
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

  /** Notes that a request about these items is about to leave. */
  open(items: AcceptedItems): Promise<void> {
    return this.note(new Map([...items].map(([id, { type }]) => [id, { type, told: null }])));
  }

  /** Notes what the service has of these items. What has no reminders ahead is forgotten here, as the service does. */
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

  /** The times that are still ahead, each with its mark. */
  private ahead(marks: ReminderMarks): readonly (readonly [number, number])[] {
    const { instant } = this.device.clock;
    return marks.flatMap(([mark = 0, first = 0, ...days]) =>
      [0, ...days].map(day => [first + day * dayMs, mark] as const).filter(([time]) => time > instant),
    );
  }
}
