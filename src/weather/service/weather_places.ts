import type { DataStore } from '../../app_state/data_store.ts';
import { Enumeration, type MemberOf } from '../../app_state/enumeration.ts';
import { SerialQueue } from '../../base/async/serial_queue.ts';
import { ChangeNotifier } from '../../base/change/change_notifier.ts';
import { isJsonObject } from '../../base/text/json_object.ts';
import { readEach, readStoredList, textForm } from '../../base/text/stored_values.ts';
import type { Coordinates } from '../../platform/position.ts';
import type { PreferenceChanges, Preferences } from '../../platform/preferences.ts';
import { readPreference } from '../../platform/read_preference.ts';
import { readSavedWeatherCity, type SavedWeatherCity } from './saved_weather_city.ts';

/** How the question for the position stands. `bypassed`: the user has chosen a city instead. */
export const WeatherGateStatus = new Enumeration('WeatherGateStatus', [
  'pending',
  'granted',
  'denied',
  'unavailable',
  'bypassed',
]);
export type WeatherGateStatus = MemberOf<typeof WeatherGateStatus>;

/** The id of 当前位置, the place where the device is. */
export const currentSourceId = 'current';
export const maxCities = 5;

/** The id of a place; null is 当前位置. */
export function sourceIdOf(city: SavedWeatherCity | null): string {
  return city ? `city:${city.id}` : currentSourceId;
}

const citiesKey = 'weather_saved_cities_v2';
const selectedKey = 'weather_selected_city_index';
const orderKey = 'weather_source_order_v1';
const followsKey = 'weather_use_device_location';
const showsCurrentKey = 'weather_show_current_location_source';
const latitudeKey = 'weather_device_lat';
const longitudeKey = 'weather_device_lng';
const gateKey = 'weather_gate_status';

interface Places {
  /** The cities in the user's order, and null where 当前位置 stands among them, be it shown or not. */
  readonly inOrder: readonly (SavedWeatherCity | null)[];
  /** The city that was chosen last, also while the weather follows the device. */
  readonly selected: SavedWeatherCity | null;
  readonly followsDevice: boolean;
  readonly showsCurrent: boolean;
  readonly position: Coordinates | null;
  readonly gateStatus: WeatherGateStatus;
}

/**
 * The places whose weather the user wants: a few cities, and the place where the device is. A change is seen at once,
 * and then stored.
 */
export class WeatherPlaces implements DataStore {
  readonly label = 'WeatherPlaces';
  readonly contents = { [citiesKey]: '天气城市' };
  readonly changes = new ChangeNotifier();
  private places: Places;
  private readonly saves = new SerialQueue();

  constructor(private readonly preferences: Preferences) {
    this.places = readPlaces(preferences);
  }

  async load(): Promise<void> {
    this.places = readPlaces(this.preferences);
    this.changes.notify();
  }

  async finishWrites(): Promise<void> {
    await this.saves.run(() => {});
  }

  /** The places that can be chosen, in the user's order; null is 当前位置. There is always one. */
  get listed(): readonly (SavedWeatherCity | null)[] {
    const { inOrder, showsCurrent } = this.places;
    return inOrder.filter(city => city || showsCurrent || inOrder.length === 1);
  }

  /** The chosen place; null for 当前位置. */
  get active(): SavedWeatherCity | null {
    return this.places.followsDevice ? null : this.places.selected;
  }

  get position(): Coordinates | null {
    return this.places.position;
  }

  get gateStatus(): WeatherGateStatus {
    return this.places.gateStatus;
  }

  /** Chooses a city, and saves it if it is new. False when there are too many. */
  chooseCity(city: SavedWeatherCity): boolean {
    const { inOrder, gateStatus } = this.places;
    const saved = inOrder.find(known => known?.id === city.id);
    if (!saved && inOrder.filter(Boolean).length >= maxCities) return false;
    this.change({
      inOrder: saved ? inOrder : [...inOrder, city],
      selected: saved ?? city,
      followsDevice: false,
      gateStatus: gateStatus === 'granted' ? gateStatus : 'bypassed',
    });
    return true;
  }

  /** Chooses 当前位置. False without a position: then nothing changes. */
  followDevice(): boolean {
    if (!this.places.position) return false;
    this.change({ followsDevice: true, showsCurrent: true, gateStatus: 'granted' });
    return true;
  }

  /** Removes a place; null hides 当前位置 and forgets the position. False for the last place. */
  remove(city: SavedWeatherCity | null): boolean {
    const { listed } = this;
    if (listed.length < 2 || !listed.includes(city)) return false;
    if (!city) {
      this.change({ showsCurrent: false, followsDevice: false, position: null });
      return true;
    }
    const cities = this.places.inOrder.filter(known => known !== null);
    const left = cities.filter(known => known !== city);
    const next = left[cities.indexOf(city)] ?? left.at(-1) ?? null;
    this.change({
      inOrder: this.places.inOrder.filter(known => known !== city),
      selected: this.places.selected === city ? next : this.places.selected,
    });
    return true;
  }

  /** Moves a place. Both numbers count in `listed`. */
  move(from: number, to: number): void {
    const { listed } = this;
    const moved = listed[from];
    if (moved === undefined || listed[to] === undefined || from === to) return;
    const rest = listed.toSpliced(from, 1).toSpliced(to, 0, moved);
    // A hidden place stays where it is.
    const inOrder = this.places.inOrder.map(city => (listed.includes(city) ? (rest.shift() ?? null) : city));
    this.change({ inOrder });
  }

  setPosition(position: Coordinates): void {
    this.change({ position, followsDevice: !this.active, gateStatus: 'granted' });
  }

  setGateStatus(gateStatus: WeatherGateStatus): void {
    if (gateStatus !== this.places.gateStatus) this.change({ gateStatus });
  }

  /** Stores changes one after the other, also those of what else is kept of the weather. */
  save(changes: PreferenceChanges): void {
    this.saves
      .run(() => this.preferences.write(changes))
      .catch(error => console.error('[WeatherPlaces]', error));
  }

  private change(changes: Partial<Places>): void {
    this.places = { ...this.places, ...changes };
    this.save(storedPlaces(this.places));
    this.changes.notify();
  }
}

function storedPlaces({ inOrder, selected, position, ...places }: Places): PreferenceChanges {
  const cities = inOrder.filter(city => city !== null);
  return {
    [citiesKey]: JSON.stringify(cities),
    [selectedKey]: selected ? cities.indexOf(selected) : 0,
    [orderKey]: JSON.stringify(inOrder.map(sourceIdOf)),
    [followsKey]: places.followsDevice,
    [showsCurrentKey]: places.showsCurrent,
    [latitudeKey]: position && String(position.latitude),
    [longitudeKey]: position && String(position.longitude),
    [gateKey]: places.gateStatus,
  };
}

function readPlaces(preferences: Preferences): Places {
  const { cities, selected } = readCities(preferences);
  const showsCurrent = preferences.getBool(showsCurrentKey) ?? true;
  return {
    inOrder: inStoredOrder(cities, preferences),
    selected,
    // Nobody could see that a hidden place is the chosen one.
    followsDevice: showsCurrent && preferences.getBool(followsKey) === true,
    showsCurrent,
    position: readPosition(preferences),
    gateStatus: WeatherGateStatus.read(preferences.getString(gateKey)) ?? 'pending',
  };
}

function readPosition(preferences: Preferences): Coordinates | null {
  const latitude = Number.parseFloat(preferences.getString(latitudeKey) ?? '');
  const longitude = Number.parseFloat(preferences.getString(longitudeKey) ?? '');
  return Number.isFinite(latitude + longitude) ? { latitude, longitude } : null;
}

/** Reads the saved cities and the chosen one. A city that cannot be read costs only itself. */
function readCities(preferences: Preferences) {
  const list = readPreference(preferences, citiesKey, readStoredList) ?? [];
  const { values, unread } = readEach(list, readSavedWeatherCity);
  if (unread.length > 0) preferences.reportUnread(citiesKey);
  const cities = [...new Map(values.map(city => [city.id, city])).values()];
  // The stored number counts cities that cannot be read, too.
  const chosen = list[Math.min(preferences.getNumber(selectedKey) ?? 0, list.length - 1)];
  const chosenId = isJsonObject(chosen) ? textForm(chosen.id) : null;
  return { cities, selected: cities.find(({ id }) => id === chosenId) ?? cities[0] ?? null };
}

/** Puts the places into the stored order. What that lacks comes last. */
function inStoredOrder(cities: readonly SavedWeatherCity[], preferences: Preferences): Places['inOrder'] {
  const places = new Map<unknown, SavedWeatherCity | null>(
    [null, ...cities].map(city => [sourceIdOf(city), city]),
  );
  const stored = readPreference(preferences, orderKey, readStoredList) ?? [];
  const ids = new Set([...stored.filter(id => places.has(id)), ...places.keys()]);
  return [...ids].map(id => places.get(id) ?? null);
}
