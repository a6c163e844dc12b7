import { pageOpenerKey } from '../../../app_state/page_opener.ts';
import { maxCities } from '../../service/weather_places.ts';
import type { WeatherSource } from '../../service/weather_service.ts';
import { loadCityList } from '../city_list.ts';
import { weatherCitySearchPageKey } from '../city_pages.ts';
import { regionsOf } from '../city_regions.ts';
import { CurrentPlaceState } from '../current_place.ts';

export class WeatherCityListState extends CurrentPlaceState {
  editing = false;

  override start(): void {
    this.listen(this.weather.changes, () => this.followWeather());
    this.followWeather();
    for (const { id } of this.weather.sources) void this.weather.load(id);
  }

  get sources(): readonly WeatherSource[] {
    return this.weather.sources;
  }

  /** Whether the places can be edited. One has to stay. */
  get mayEdit(): boolean {
    return this.sources.length > 1;
  }

  /** The name of a place, and the regions that tell it from others of that name. */
  cityRowTitle({ id, city }: WeatherSource): { readonly name: string; readonly regions: readonly string[] } {
    // Once there is weather, only its own name counts, if it has one: the device may have moved since.
    const named = city ?? (this.weather.weatherOf(id) ? null : this.locatedCity);
    return named
      ? { name: named.cityZh, regions: regionsOf(named) }
      : { name: this.currentLocationCityName || '当前位置', regions: [] };
  }

  toggleEditing(): void {
    this.update(() => {
      this.editing = !this.editing;
    });
  }

  choose({ id, isCurrent }: WeatherSource): void {
    if (isCurrent) void this.chooseCurrentPlace('获取定位失败，请稍后重试');
    else if (this.weather.choose(id)) this.props.close();
  }

  add(): void {
    if (this.sources.filter(({ city }) => city).length >= maxCities) {
      this.warn(`最多添加 ${maxCities} 个天气城市`);
    } else {
      this.props.services.get(pageOpenerKey).open(weatherCitySearchPageKey);
    }
  }

  remove({ id }: WeatherSource): void {
    if (!this.weather.removeSource(id)) this.warn('请至少保留一个天气来源');
  }

  move(from: number, to: number): void {
    this.weather.reorderSources(from, to);
  }

  private followWeather(): void {
    this.update();
    if (this.weather.position && this.allCities.length === 0) void this.nameCurrentPlace();
  }

  private async nameCurrentPlace(): Promise<void> {
    try {
      const cities = await loadCityList();
      this.update(() => {
        this.allCities = cities;
      });
    } catch (error) {
      // Without the list, the place is just 当前位置.
      console.info('城市列表加载失败', error);
    }
  }
}
