import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import {
  type LocationRequestResult,
  type WeatherSource,
  weatherServiceKey,
} from '../service/weather_service.ts';
import { weatherCitiesPageKey } from './weather_pages.ts';

interface WeatherPageProps {
  readonly services: Services;
  /** Whether there is room for all places beside the chosen one. */
  readonly isWide: boolean;
}

const locationMessages: Readonly<Record<LocationRequestResult, string | null>> = {
  granted: null,
  permissionDenied: '未授予定位权限，无法获取精准天气',
  permissionDeniedForever: '定位权限被永久拒绝，请在系统设置中开启',
  failed: '获取定位失败，请稍后重试',
};

export class WeatherPageState extends ViewState<WeatherPageProps> {
  readonly weather = this.props.services.get(weatherServiceKey);
  isLocating = false;
  /**
   * The place that is shown. As a rule it is the chosen one of the app, but 当前位置 can be looked at before there is a
   * position.
   */
  private shownId = this.weather.activeSourceId;
  private lastActiveId = this.shownId;
  private drawnHour = this.now.hour;

  override start(): void {
    const ticker = this.props.services.get(tickerKey);
    this.listen(this.weather.changes, () => this.update(() => this.followApp()));
    this.listen(this.weather.weatherRevision, () => this.loadAround());
    this.listen(ticker.minutes, () => this.followHour());
    this.followApp();
    this.loadAround();
  }

  override propsChanged(): void {
    this.loadAround();
  }

  /** What the clocks of a place show now. */
  timeIn({ id }: WeatherSource): DateTime {
    const { now } = this;
    return this.weather.weatherOf(id)?.timeThere(now) ?? now;
  }

  get sources(): readonly WeatherSource[] {
    return this.weather.sources;
  }

  /** The number of the place that is shown, from 0. */
  get index(): number {
    return Math.max(
      0,
      this.sources.findIndex(({ id }) => id === this.shownId),
    );
  }

  isBusy({ id, isCurrent }: WeatherSource): boolean {
    return this.weather.isLoading(id) || (isCurrent && this.isLocating);
  }

  /** Shows a place, and chooses it for the whole app. */
  show(index: number): void {
    const source = this.sources[index];
    if (!source) return;
    this.update(() => {
      this.shownId = source.id;
    });
    this.weather.choose(source.id);
    this.loadAround();
  }

  /** Tries again to get the weather of a place that has none. */
  retry({ id, isCurrent }: WeatherSource): void {
    if (isCurrent) void this.locate();
    else void this.weather.load(id, { force: true });
  }

  /** Opens 城市管理. What is chosen there is shown afterwards, also when it was chosen before. */
  openCityManagement(): void {
    this.update(() => {
      this.shownId = this.weather.activeSourceId;
    });
    this.props.services.get(pageOpenerKey).open(weatherCitiesPageKey);
  }

  async locate(): Promise<void> {
    if (this.isLocating) return;
    this.update(() => {
      this.isLocating = true;
    });
    const result = await this.weather.requestDeviceLocation();
    this.update(() => {
      this.isLocating = false;
    });
    const message = locationMessages[result];
    if (message && !this.isGone) this.props.services.get(toastCenterKey).showWarningToast(message);
  }

  /** Shows another place when one was chosen elsewhere. */
  private followApp(): void {
    const { activeSourceId } = this.weather;
    const isGone = !this.sources.some(({ id }) => id === this.shownId);
    if (isGone || activeSourceId !== this.lastActiveId) this.shownId = activeSourceId;
    this.lastActiveId = activeSourceId;
  }

  private get now(): DateTime {
    return this.props.services.get(deviceKey).clock.now;
  }

  private followHour(): void {
    const { hour } = this.now;
    if (hour === this.drawnHour) return;
    this.drawnHour = hour;
    this.update();
    this.loadAround();
  }

  private loadAround(): void {
    const { index, sources } = this;
    const wanted = this.props.isWide ? sources : sources.slice(Math.max(0, index - 1), index + 2);
    for (const { id } of wanted) void this.weather.load(id);
  }
}
