import { inTurns } from '../../base/async/in_turns.ts';
import { textHash } from '../../base/text/text_hash.ts';
import {
  icsPropertyTimezone,
  readIcsProperty,
  valueAfterParameters,
} from '../../calendar_core/ics/properties.ts';
import { normalizeTimeZoneName } from '../../calendar_core/time/zone_names.ts';
import { IcsBlock } from '../../exchange/ics/edit/ics_block.ts';
import type { DeviceCalendarStep, DeviceCalendars, SeenEvent } from '../../platform/device_calendars.ts';

/** An event, or a series with its changed days. */
interface DeviceFile extends SeenEvent {
  /** Changes whenever something in the file has changed. */
  readonly etag: string;
}

interface OpenFile extends DeviceFile {
  readonly text: string;
}

/** The events of a device calendar as files, the way calendar servers keep them. */
export class DeviceFiles {
  private readonly zones = new Map<string, Promise<string | null>>();

  constructor(
    private readonly device: DeviceCalendars,
    private readonly calendar: string,
  ) {}

  async list(): Promise<readonly DeviceFile[]> {
    const files = new Map<string, string[]>();
    await inTurns(await this.device.readEvents(this.calendar), text => {
      const uid = readIcsProperty(text, 'UID') ?? '';
      const file = files.get(uid);
      if (file) file.push(text);
      else files.set(uid, [text]);
    });
    return [...files].map(([uid, events]) => ({ uid, events, etag: etagOf(events) }));
  }

  /** Reads a file. Null when it is gone. */
  async read(uid: string): Promise<OpenFile | null> {
    const events = await this.device.readEvents(this.calendar, uid);
    return events.length > 0 ? { uid, events, etag: etagOf(events), text: await this.textOf(events) } : null;
  }

  async textOf(events: readonly string[]): Promise<string> {
    const named = events.flatMap(text => ['DTSTART', 'DTEND'].map(name => icsPropertyTimezone(text, name)));
    const zones = await Promise.all([...new Set(named)].map(name => this.definitionOf(name)));
    return ['BEGIN:VCALENDAR\r\nVERSION:2.0\r\n', ...zones, ...events, 'END:VCALENDAR\r\n'].join('');
  }

  /**
   * Writes a file. The device is told only what differs. False when somebody was faster: then the file has to be read
   * again.
   */
  write(text: string, former: OpenFile | null = null): Promise<boolean> {
    const [before, after] = [partsOf(former?.text ?? ''), partsOf(text)];
    const removed = [...before].filter(([name]) => !after.has(name)).map(([, part]) => part);
    const steps: DeviceCalendarStep[] = removed.map(part => ({
      kind: 'remove',
      uid: valueIn(part, 'UID'),
      day: valueIn(part, 'RECURRENCE-ID'),
    }));
    // A new series is there before its changed days.
    const isDay = (part: IcsBlock) => part.linesOf('RECURRENCE-ID').length > 0;
    const parts = [...after].toSorted(([, a], [, b]) => Number(isDay(a)) - Number(isDay(b)));
    for (const [name, part] of before.size === 0 ? parts : after) {
      // Where a changed day is removed, all others are told again: the device also takes it out of its series, which
      // may want it back.
      const isOther = before.get(name)?.toString() !== part.toString() || removed.length > 0;
      if (isOther) steps.push(stepFor(part, before.size === 0));
    }
    return this.device.write(
      this.calendar,
      steps,
      former ? { uid: former.uid, events: former.events } : undefined,
    );
  }

  async remove(uid: string): Promise<void> {
    await this.device.write(this.calendar, [{ kind: 'remove', uid, day: '' }]);
  }

  /** The definition of a time zone that only the device knows; else empty. */
  private async definitionOf(zone: string | null): Promise<string> {
    if (zone === null || normalizeTimeZoneName(zone)) return '';
    const asked = this.zones.get(zone) ?? this.device.readTimeZone(this.calendar, zone);
    this.zones.set(zone, asked);
    return (await asked) ?? '';
  }
}

/**
 * A sum of these texts. Their time stamps do not count: some desktops put new ones on all events whenever they start.
 */
function etagOf(events: readonly string[]): string {
  return textHash(events.join('').replaceAll(/^DTSTAMP\S*\s+/gm, '')).toString(36);
}

/** The events and zones of a file, by their names. */
function partsOf(text: string): ReadonlyMap<string, IcsBlock> {
  const parts = IcsBlock.read(text).parts.flatMap(calendar => calendar.parts);
  const nameOf = (part: IcsBlock) =>
    ['TZID', 'UID', 'RECURRENCE-ID'].map(property => valueIn(part, property)).join(' ');
  return new Map(parts.map(part => [nameOf(part), part]));
}

function valueIn(part: IcsBlock, property: string): string {
  return valueAfterParameters(part.linesOf(property)[0] ?? '');
}

function stepFor(part: IcsBlock, isNew: boolean): DeviceCalendarStep {
  const text = part.toString();
  if (part.name === 'VTIMEZONE') return { kind: 'addTimeZone', text };
  if (part.linesOf('RECURRENCE-ID').length > 0) return { kind: 'changeDay', text };
  return { kind: isNew ? 'create' : 'change', text };
}
