import type { SavedWeatherCity } from '../../service/saved_weather_city.ts';
import { loadCityList } from '../city_list.ts';
import { regionsOf } from '../city_regions.ts';
import { CurrentPlaceState } from '../current_place.ts';
import { searchCities } from '../find_city.ts';
import { pickHotCities } from '../hot_cities.ts';

export class WeatherCitySearchState extends CurrentPlaceState {
  loading = true;
  text = '';
  results: readonly SavedWeatherCity[] = [];

  override start(): void {
    if (!this.hasCities) void this.load();
  }

  get hasCities(): boolean {
    return this.allCities.length > 0;
  }

  get hotCities(): readonly SavedWeatherCity[] {
    return pickHotCities(this.allCities);
  }

  get query(): string {
    return this.text.trim();
  }

  /** The text in the row of 当前位置. */
  get locationText(): string {
    const { locatedCity } = this;
    if (this.locating) return '正在定位当前位置...';
    if (locatedCity) return [locatedCity.cityZh, ...regionsOf(locatedCity)].join(' · ');
    return this.currentLocationCityName || (this.weather.position ? '当前位置' : '点击获取当前位置');
  }

  async load(): Promise<void> {
    this.update(() => {
      this.loading = true;
    });
    try {
      this.allCities = await loadCityList();
    } catch (error) {
      console.error('城市列表加载失败', error);
    }
    this.update(() => {
      this.loading = false;
      this.search();
    });
  }

  find(text: string): void {
    const { query } = this;
    this.update(() => {
      this.text = text;
      if (this.query !== query) this.search();
    });
  }

  choose(city: SavedWeatherCity): void {
    if (this.weather.addCity(city)) this.props.close();
  }

  chooseCurrent(): void {
    void this.chooseCurrentPlace('定位失败，请稍后重试');
  }

  private search(): void {
    this.results = this.query === '' ? [] : searchCities(this.allCities, this.query);
  }
}
