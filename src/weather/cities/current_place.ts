import type { Services } from '../../app_state/services.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import type { SavedWeatherCity } from '../service/saved_weather_city.ts';
import { currentSourceId } from '../service/weather_places.ts';
import { weatherServiceKey } from '../service/weather_service.ts';
import { matchCityByName, nearestCity } from './find_city.ts';

interface CurrentPlaceProps {
  readonly services: Services;
  readonly close: () => void;
}

const refusedTexts = {
  permissionDenied: '未授予定位权限',
  permissionDeniedForever: '定位权限被永久拒绝，请在系统设置中开启',
};

/** The state of a page that offers 当前位置 beside cities. */
export abstract class CurrentPlaceState extends ViewState<CurrentPlaceProps> {
  readonly weather = this.props.services.get(weatherServiceKey);
  locating = false;
  /** All cities, once they are needed and there. */
  protected allCities: readonly SavedWeatherCity[] = [];

  /** What the forecast calls the place where the device is. Not every forecast does. */
  get currentLocationCityName(): string {
    return this.weather.weatherOf(currentSourceId)?.city.trim() ?? '';
  }

  /** The city where the device is. */
  get locatedCity(): SavedWeatherCity | null {
    const { position } = this.weather;
    return (
      matchCityByName(this.currentLocationCityName, this.allCities, position) ??
      (position && nearestCity(this.allCities, position))
    );
  }

  /** Shows 当前位置 in the whole app. Without a position nothing changes, and the user hears why. */
  protected async chooseCurrentPlace(failedText: string): Promise<void> {
    if (this.locating) return;
    if (this.weather.choose(currentSourceId)) return this.props.close();
    this.update(() => {
      this.locating = true;
    });
    const result = await this.weather.requestDeviceLocation();
    this.update(() => {
      this.locating = false;
    });
    if (this.isGone) return;
    if (result !== 'granted') this.warn(result === 'failed' ? failedText : refusedTexts[result]);
    // The user may have chosen a city meanwhile.
    else if (this.weather.activeSourceId === currentSourceId) this.props.close();
  }

  protected warn(text: string): void {
    this.props.services.get(toastCenterKey).showWarningToast(text);
  }
}
