import { isJsonObject } from '../../base/text/json_object.ts';
import { isZoneName } from '../../calendar_core/time/zone_database.ts';
import { timeZoneDisplayName } from '../../ui_common/pickers/time_zones/zone_labels.ts';
import { type CardOptions, readIntOption } from './clock_options.ts';

export const mostCities = 8;
export const longestCityName = 40;

const defaultZones = ['Asia/Tokyo', 'Europe/London', 'America/New_York'];

/** The usual names of these zones, where people call them by another city or a shorter name. */
const shortNames: Readonly<Record<string, string>> = {
  'Asia/Shanghai': '北京',
  'Asia/Tokyo': '东京',
  'Asia/Singapore': '新加坡',
  'Europe/London': '伦敦',
  'Europe/Paris': '巴黎',
  'America/New_York': '纽约',
  'America/Los_Angeles': '洛杉矶',
  'Australia/Sydney': '悉尼',
};

/** One city of the world clock. */
export class WorldCity {
  constructor(
    /** The id in the zone database. */
    readonly zone: string,
    /** The name that the user has given the city, or empty. */
    readonly name = '',
  ) {}

  get displayName(): string {
    return this.name || (shortNames[this.zone] ?? timeZoneDisplayName(this.zone));
  }

  toJson() {
    return { zone: this.zone, name: this.name };
  }
}

/**
 * The cities of a world clock, as its card stores them. A change does not change this object: it gives the options to
 * store instead.
 */
export class WorldClockSettings {
  readonly cities: readonly WorldCity[];

  constructor(readonly options: CardOptions) {
    this.cities = citiesOf(options);
  }

  /** Index of the city for a card that has room for one. */
  get selectedIndex(): number {
    const index = readIntOption(this.options, 'worldCityIndex');
    return index >= 0 && index < this.cities.length ? index : 0;
  }

  withCities(cities: readonly WorldCity[]): CardOptions {
    return { ...this.options, worldCities: cities.slice(0, mostCities).map(city => city.toJson()) };
  }

  /** Moves a city. The chosen one stays chosen. */
  moveCity(from: number, to: number): CardOptions {
    const cities = [...this.cities];
    cities.splice(to, 0, ...cities.splice(from, 1));
    const chosen = this.selectedIndex;
    const passed = Number(from > chosen && to <= chosen) - Number(from < chosen && to >= chosen);
    return this.withCitiesAndIndex(cities, from === chosen ? to : chosen + passed);
  }

  /** Removes a city. If that was the chosen one, the first takes its place. */
  removeCity(index: number): CardOptions {
    const chosen = this.selectedIndex;
    return this.withCitiesAndIndex(
      this.cities.filter((_, place) => place !== index),
      index === chosen ? 0 : chosen - Number(index < chosen),
    );
  }

  private withCitiesAndIndex(cities: readonly WorldCity[], worldCityIndex: number): CardOptions {
    // A user who never chose a city sees the first one, whichever that is.
    const isChosen = 'worldCityIndex' in this.options;
    return { ...this.withCities(cities), ...(isChosen && { worldCityIndex }) };
  }
}

function citiesOf({ worldCities, cities: olderCities }: CardOptions): readonly WorldCity[] {
  if (Array.isArray(worldCities))
    return worldCities.slice(0, mostCities).flatMap(city => readCity(city) ?? []);
  const zones = Array.isArray(olderCities) ? olderCities.filter(isKnownTimeZone) : defaultZones;
  return zones.slice(0, mostCities).map(zone => new WorldCity(zone));
}

function readCity(stored: unknown): WorldCity | null {
  if (!isJsonObject(stored) || !isKnownTimeZone(stored.zone)) return null;
  const name = typeof stored.name === 'string' ? stored.name.trim() : '';
  return new WorldCity(stored.zone, [...name].slice(0, longestCityName).join(''));
}

function isKnownTimeZone(zone: unknown): zone is string {
  return typeof zone === 'string' && isZoneName(zone);
}
