import { ServiceKey } from '../../app_state/services.ts';
import { withTimeLimit } from '../../base/async/time_limit.ts';
import { ChangeNotifier, RevisionCounter } from '../../base/change/change_notifier.ts';
import type { Clock } from '../../base/time/clock.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { Coordinates, Positions } from '../../platform/position.ts';
import type { Preferences } from '../../platform/preferences.ts';
import type { CityWeather, DayForecast } from './city_weather.ts';
import { metresBetween } from './distance.ts';
import { isOfToday, type KnownWeather, readShownWeather, storedWeather } from './known_weather.ts';
import type { SavedWeatherCity } from './saved_weather_city.ts';
import { currentSourceId, sourceIdOf, type WeatherGateStatus, type WeatherPlaces } from './weather_places.ts';

export const weatherServiceKey = new ServiceKey<WeatherService>('weatherService');

export interface WeatherSource {
  /** The id of the place: "current", or "city:" and the id of the city. */
  readonly id: string;
  readonly isCurrent: boolean;
  readonly city: SavedWeatherCity | null;
  readonly name: string;
}

/** What came of asking for the position. `failed`: the device has none, now or ever. */
export type LocationRequestResult = 'granted' | 'permissionDenied' | 'permissionDeniedForever' | 'failed';

/** The place whose weather is asked for. Without a city it is where the device is. */
export interface AskedPlace extends Coordinates {
  readonly city: SavedWeatherCity | null;
}

/** Asks for the weather of a place. Fails when there is no answer. */
export type AskWeather = (place: AskedPlace, signal: AbortSignal) => Promise<CityWeather>;

interface WeatherNeeds {
  readonly places: WeatherPlaces;
  readonly positions: Positions;
  readonly preferences: Preferences;
  readonly clock: Clock;
  readonly ask: AskWeather;
}

interface Request {
  readonly key: string;
  readonly answer: Promise<CityWeather | null>;
}

const minute = 60_000;
const freshFor = 10 * minute;
/** How old the weather becomes while somebody looks at the app. */
const longestAge = 120 * minute;
const longestWait = 15_000;
/** How far the device must move to get other weather, in metres. */
const farAway = 1_000;

/**
 * Knows the weather of each place that the user wants it of. It is kept until there is newer weather of the same place,
 * so that neither a late answer nor none at all shows that of another one.
 */
export class WeatherService {
  /** Rises when `currentCityWeather` is another one. */
  readonly weatherRevision = new RevisionCounter();
  /** Tells of any change here, also of what is being loaded. */
  readonly changes = new ChangeNotifier();
  private readonly known = new Map<string, KnownWeather>();
  /** The last request for each place, while it is under way. */
  private readonly requests = new Map<string, Request>();
  /** The weather that listeners were told of last. */
  private shown: KnownWeather | undefined;

  constructor(private readonly needs: WeatherNeeds) {
    const last = readShownWeather(needs.preferences, needs.clock);
    if (last) this.known.set(sourceIdOfKey(last.key), last);
    this.shown = this.known.get(this.activeSourceId);
    needs.places.changes.listen(() => this.tell());
  }

  /** The weather of the chosen place, fresh or last. It is the same object until there is newer weather. */
  get currentCityWeather(): CityWeather | null {
    return this.weatherOf(this.activeSourceId);
  }

  dayForecast(date: DateTime): DayForecast | null {
    return this.currentCityWeather?.dayForecast(date) ?? null;
  }

  /** All places in the user's order. There is always one. */
  get sources(): readonly WeatherSource[] {
    return this.needs.places.listed.map(city => ({
      id: sourceIdOf(city),
      isCurrent: city === null,
      city,
      name:
        city?.cityZh || this.weatherOf(sourceIdOf(city))?.city || (this.position ? '我的位置' : '当前位置'),
    }));
  }

  get activeSourceId(): string {
    return sourceIdOf(this.needs.places.active);
  }

  /** Whether it is known for which place weather is shown. */
  get isPlaceKnown(): boolean {
    return this.findPlace(this.activeSourceId) !== null;
  }

  get gateStatus(): WeatherGateStatus {
    return this.needs.places.gateStatus;
  }

  /** The last known position of the device. */
  get position(): Coordinates | null {
    return this.needs.places.position;
  }

  /** The weather that is known of a place, fresh or last. */
  weatherOf(sourceId: string): CityWeather | null {
    return this.known.get(sourceId)?.weather ?? null;
  }

  /** Asks for the weather of any city, which is kept nowhere. Null where there is no answer. */
  fetchWeatherSnapshot(city: SavedWeatherCity): Promise<CityWeather | null> {
    return this.ask(placeOf(city));
  }

  isLoading(sourceId: string): boolean {
    return this.requests.has(sourceId);
  }

  /** Asks for the weather of a place unless it is fresh. Never fails: whatever comes of it is told. */
  async load(sourceId: string, { force = false } = {}): Promise<void> {
    const place = this.findPlace(sourceId);
    if (!place) return;
    const key = keyOf(place);
    const running = this.requests.get(sourceId);
    if (running?.key === key) {
      await running.answer;
      return;
    }
    if (!force && this.isFresh(sourceId, key)) return;
    const request = { key, answer: this.ask(place) };
    this.requests.set(sourceId, request);
    this.changes.notify();
    const weather = await request.answer;
    // The device may have moved meanwhile, and the weather of the new place was asked for.
    if (this.requests.get(sourceId) !== request) return;
    this.requests.delete(sourceId);
    if (weather) this.known.set(sourceId, { weather, key, fetchedAt: this.needs.clock.instant });
    this.tell();
  }

  /** Loads the weather of the chosen place. Where that is 当前位置, the position is read at the same time. */
  async refresh(options?: { readonly force?: boolean }): Promise<void> {
    if (this.activeSourceId === currentSourceId) void this.followDevice();
    await this.load(this.activeSourceId, options);
  }

  /**
   * Loads weather that has become old or was never answered. It runs each minute while somebody looks, since networks
   * take a while after sleep.
   */
  async refreshIfOld(): Promise<void> {
    const { fetchedAt = 0 } = this.known.get(this.activeSourceId) ?? {};
    if (Math.abs(this.needs.clock.instant - fetchedAt) >= longestAge) await this.refresh();
  }

  /** Chooses a place for the whole app. False for 当前位置 while there is no position: then nothing changes. */
  choose(sourceId: string): boolean {
    const city = this.findListed(sourceId);
    if (city) return this.addCity(city);
    const isChosen = sourceId === currentSourceId && this.needs.places.followDevice();
    if (isChosen) void this.refresh();
    return isChosen;
  }

  /** Saves a city and chooses it. False when there are too many. */
  addCity(city: SavedWeatherCity): boolean {
    const isChosen = this.needs.places.chooseCity(city);
    if (isChosen) void this.refresh();
    return isChosen;
  }

  /** Removes a place. 当前位置 is only hidden, and comes back when it is chosen. False for the last place. */
  removeSource(sourceId: string): boolean {
    const city = this.findListed(sourceId);
    if (city === undefined || !this.needs.places.remove(city)) return false;
    this.known.delete(sourceId);
    this.requests.delete(sourceId);
    void this.refresh();
    return true;
  }

  /** Moves a place. Both numbers count in `sources`. */
  reorderSources(from: number, to: number): void {
    this.needs.places.move(from, to);
  }

  /** Asks for the position, and the user if need be. 当前位置 is chosen when there is one; else the chosen place stays. */
  async requestDeviceLocation(): Promise<LocationRequestResult> {
    const { places, positions } = this.needs;
    const chosen = this.activeSourceId;
    const answer = await positions.find({ mayAsk: true });
    if (answer === 'none') {
      places.setGateStatus('granted');
      return 'failed';
    }
    if (typeof answer === 'string') {
      // Where to allow it is only of use for somebody who tries again.
      const isKnown = this.gateStatus === 'denied';
      places.setGateStatus('denied');
      return isKnown && answer === 'refusedForGood' ? 'permissionDeniedForever' : 'permissionDenied';
    }
    places.setPosition(answer);
    // The answer takes a while, and the user may have chosen a city.
    if (chosen === this.activeSourceId) this.choose(currentSourceId);
    return 'granted';
  }

  private async followDevice(): Promise<void> {
    const { places, positions } = this.needs;
    const answer = await positions.find({ mayAsk: false });
    // Somebody who has removed 当前位置 meanwhile wants its position forgotten.
    if (this.activeSourceId !== currentSourceId) return;
    if (answer === 'refused' || answer === 'refusedForGood') return;
    places.setGateStatus('granted');
    if (answer === 'none') return;
    if (places.position && metresBetween(places.position, answer) < farAway) return;
    places.setPosition(answer);
    await this.load(this.activeSourceId);
  }

  /** The place with this id: null for 当前位置, undefined when there is none. */
  private findListed(sourceId: string): SavedWeatherCity | null | undefined {
    return this.needs.places.listed.find(city => sourceIdOf(city) === sourceId);
  }

  /** The place with this id and where it is. Null where nobody can say that. */
  private findPlace(sourceId: string): AskedPlace | null {
    const city = this.findListed(sourceId);
    if (city) return placeOf(city);
    return sourceId === currentSourceId && this.position ? { city: null, ...this.position } : null;
  }

  private isFresh(sourceId: string, key: string): boolean {
    const { clock } = this.needs;
    const known = this.known.get(sourceId);
    return known?.key === key && isOfToday(known, clock) && clock.instant - known.fetchedAt <= freshFor;
  }

  private async ask(place: AskedPlace): Promise<CityWeather | null> {
    const { clock, ask } = this.needs;
    const end = new AbortController();
    try {
      const weather = await withTimeLimit(clock, longestWait, ask(place, end.signal));
      if (weather.days.length > 0) return weather;
      console.info('获取的天气数据为空（days=[]），不更新显示');
    } catch (error) {
      // This is nothing special: there may be no network.
      console.info('获取天气失败', error);
    } finally {
      end.abort();
    }
    return null;
  }

  private tell(): void {
    const shown = this.known.get(this.activeSourceId);
    const isOther = shown !== this.shown;
    this.shown = shown;
    if (isOther && shown) this.needs.places.save(storedWeather(shown));
    this.changes.notify();
    if (isOther) this.weatherRevision.increment();
  }
}

function placeOf(city: SavedWeatherCity): AskedPlace {
  return { city, latitude: Number.parseFloat(city.lat), longitude: Number.parseFloat(city.lon) };
}

function keyOf({ city, latitude, longitude }: AskedPlace): string {
  return city ? `id:${city.id}` : `coords:${latitude.toFixed(4)},${longitude.toFixed(4)}`;
}

function sourceIdOfKey(key: string): string {
  return key.startsWith('id:') ? `city:${key.slice(3)}` : currentSourceId;
}
