import { resolveTimeZone, storedZoneOf } from '../../../calendar_core/time/resolve_time_zone.ts';
import { vtimezoneFor } from './vtimezone.ts';

/** The zones that the events of one file name, each defined once. */
export class WrittenZones {
  /** The definitions by the name of the zone. That of a zone which nobody can define is empty. */
  private readonly definitions = new Map<string, string>();

  get blocks(): readonly string[] {
    return [...this.definitions.values()];
  }

  /** What the file calls a zone; empty for none. The definition is that of a zone which only a calendar file knows. */
  nameOf(zoneText: string | null, definition: string | null): string {
    const stored = storedZoneOf(zoneText, definition);
    const zone = (stored.zone ?? '').replace(/\p{Cc}/gu, '');
    if (zone === '' || zone === 'UTC') return zone;
    if (!stored.definition && resolveTimeZone(zone)) {
      if (!this.definitions.has(zone)) this.definitions.set(zone, vtimezoneFor(zone, null) ?? '');
      return zone;
    }
    // Outlook has many zones of the name "Customized Time Zone". In one file their names must differ.
    for (let name = zone, number = 2; ; name = `${zone} ${number++}`) {
      const text = vtimezoneFor(name, definition) ?? '';
      const known = this.definitions.get(name) ?? text;
      this.definitions.set(name, known);
      if (known === text) return name;
    }
  }
}
