import { inTurns } from '../../../base/async/in_turns.ts';
import type { DateTime } from '../../../base/time/date_time.ts';
import type { ZoneEntry } from '../../../base/time/zone_rules.ts';
import { isZoneName } from '../../../calendar_core/time/zone_database.ts';
import { parseUtcOffset } from '../../../calendar_core/time/zone_names.ts';
import { placesInZone } from '../../../calendar_core/time/zone_places.ts';
import { ViewState } from '../../state/view_state.ts';
import { formatUtcOffset, timeZoneDisplayName, zoneEntryAt, zoneSearchText } from './zone_labels.ts';

export interface TimeZoneOptions {
  /** The id of the chosen zone; may be empty. */
  readonly value: string;
  /** The device's zone, where that is a choice of its own. */
  readonly systemZone?: string | undefined;
  /** The offset of the chosen zone, where more is known of it than its id. */
  readonly currentOffsetText?: string | null | undefined;
}

interface TimeZonePickerInput extends TimeZoneOptions {
  /** The instant whose offsets are shown. */
  readonly referenceTime: DateTime;
  readonly listZones: () => Promise<readonly string[]>;
  /** Called with the chosen zone, and with the city, region or country by which the user has found it. */
  readonly onChange: (zone: string, place?: string) => void;
}

export interface ListedZone {
  readonly id: string;
  readonly title: string;
  readonly subtitle: string;
  /** The offset of the zone. Empty when nobody knows the zone. */
  readonly offsetText: string;
  readonly isDaylight: boolean;
  readonly isCurrent: boolean;
}

const firstZones = [
  'Asia/Shanghai',
  'Asia/Tokyo',
  'Asia/Singapore',
  'Europe/London',
  'Europe/Paris',
  'America/New_York',
  'America/Los_Angeles',
  'Australia/Sydney',
];
const systemZoneTitle = '系统默认时区';
const typedOffset = /^(?:utc|gmt)\s*([+-])\s*(\d{1,2})(?::?(\d{2}))?$/;

/** All time zones, to be found by city, id or offset. */
export class TimeZonePickerState extends ViewState<TimeZonePickerInput> {
  private readonly entries = new Map<string, ZoneEntry | null>();
  /** The ids of all zones. Null until the device has listed them. */
  private zoneNames: readonly string[] | null = null;
  query = '';
  /** The ids of the zones that the list shows. */
  matches = this.search();
  /** The row on which the keyboard stands; -1 for none. */
  active = -1;

  override start(): void {
    if (!this.zoneNames) void this.load();
  }

  get emptyText(): string {
    if (!this.zoneNames) return '';
    return this.zoneNames.length === 0 ? '时区数据尚未就绪' : '没有匹配的城市或时区';
  }

  async load(): Promise<void> {
    this.zoneNames = await this.props.listZones();
    this.find(this.query);
    // Works out all zones ahead: a search for an offset asks for them, which would take longer than a key press should.
    await inTurns(this.zoneNames, zone => this.entryOf(zone));
  }

  find(query: string): void {
    this.update(() => {
      this.query = query;
      this.matches = this.search();
      this.active = -1;
    });
  }

  /** Moves the keyboard through the list. */
  step(step: 1 | -1): void {
    this.update(() => {
      this.active = Math.min(Math.max(this.active + step, 0), this.matches.length - 1);
    });
  }

  /**
   * Chooses a zone by Enter: that of the keyboard's row, else the first that was found; without a search the zone
   * stays.
   */
  submit(): void {
    const found = this.query.trim() === '' ? this.props.value : this.matches[0];
    const zone = this.matches[this.active] ?? found;
    if (zone) this.choose(zone);
  }

  choose(zone: string): void {
    const place = this.query.trim();
    this.props.onChange(
      zone,
      placesInZone(zone).find(each => each === place),
    );
  }

  zoneAt(index: number): ListedZone | null {
    const id = this.matches[index];
    if (id === undefined) return null;
    const { value, systemZone, currentOffsetText } = this.props;
    const entry = this.entryOf(id);
    const ownOffset = entry ? formatUtcOffset(entry.offset) : '';
    const offsetText = (id === value && currentOffsetText) || ownOffset;
    const name = isFixedOffset(id) ? '固定偏移' : timeZoneDisplayName(id);
    const isSystem = id === systemZone;
    const query = this.query.trim();
    const place = name.includes(query) ? undefined : placesInZone(id).find(each => each.includes(query));
    const names = [isSystem && name !== id ? name : [], place ?? [], id].flat();
    return {
      id,
      title: isSystem ? systemZoneTitle : name,
      subtitle: names.join(' · '),
      offsetText,
      isDaylight: entry?.daylight === true && offsetText === ownOffset,
      isCurrent: id === value,
    };
  }

  private search(): readonly string[] {
    const { value, systemZone = '' } = this.props;
    const zoneNames = this.zoneNames ?? [];
    const known = new Set(zoneNames);
    const zones = [value, systemZone, ...firstZones.filter(zone => known.has(zone)), ...zoneNames];
    const listed = [...new Set(zones)].filter(zone => zone.trim() !== '');
    const query = this.query.trim().toLowerCase();
    if (query === '') return listed;
    const exact = listed.filter(zone => zone.toLowerCase() === query);
    return [...new Set([...exact, ...listed.filter(zone => this.isMatch(zone, query))])];
  }

  private isMatch(zone: string, query: string): boolean {
    if (zone === this.props.systemZone && systemZoneTitle.includes(query)) return true;
    if (!isZoneName(zone)) return zone.toLowerCase().includes(query);
    const words = query.replaceAll('_', ' ');
    const [, sign, hours = '', minutes = ''] = typedOffset.exec(words) ?? [];
    if (sign) return this.offsetOf(zone).startsWith(`utc${sign}${hours.padStart(2, '0')}:${minutes}`);
    return (
      zoneSearchText(zone).includes(words) ||
      (/utc|[\d:+]/.test(words) && this.offsetOf(zone).includes(words))
    );
  }

  private offsetOf(zone: string): string {
    return formatUtcOffset(this.entryOf(zone)?.offset ?? 0).toLowerCase();
  }

  private entryOf(zone: string): ZoneEntry | null {
    const known = this.entries.get(zone);
    if (known !== undefined) return known;
    const entry = zoneEntryAt(zone, this.props.referenceTime);
    this.entries.set(zone, entry);
    return entry;
  }
}

function isFixedOffset(zone: string): boolean {
  return !isZoneName(zone) && parseUtcOffset(zone) !== null;
}
