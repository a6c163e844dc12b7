import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { ChangeNotifier } from '../../base/change/change_notifier.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { type DayMarkSource, type DayMarks, noMarks } from '../../month_grid/cell/day_marks.ts';
import { kept } from '../../month_grid/grid/kept.ts';
import { pictureOfCondition } from '../condition_pictures.ts';
import { weatherPageKey } from '../page/weather_pages.ts';
import { cleanTemperature } from '../page/weather_texts.ts';
import type { CityWeather } from '../service/city_weather.ts';
import { weatherServiceKey } from '../service/weather_service.ts';

interface Seen {
  /** The weather to be shown. Null also when the user does not want to see it. */
  readonly weather: CityWeather | null;
  /** The present hour, counted since 1970: today has the weather of its hour. */
  readonly hour: number | null;
}

/** The weather of today and the days to come, in the months of users who want to see it there. */
export class WeatherMarks implements DayMarkSource {
  readonly changes = new ChangeNotifier();
  private seen: Seen;

  constructor(private readonly services: Services) {
    this.seen = this.look();
    const sources = [
      services.get(weatherServiceKey).weatherRevision,
      services.get(appSettingsKey).calendarDisplayRevision,
      services.get(tickerKey).minutes,
    ];
    for (const source of sources) source.listen(() => this.follow());
  }

  marksOf(day: DateTime): DayMarks {
    const { weather } = this.seen;
    const { clock } = this.services.get(deviceKey);
    const now = weather?.timeThere(clock.now);
    // Today here may be yesterday or tomorrow in the other place, whose own day is meant then.
    const dayThere = day.isSameDay(clock.today) ? now : day;
    const forecast = now && dayThere && dayThere.daysSince(now) >= 0 && weather?.dayForecast(dayThere);
    if (!forecast) return noMarks;
    const condition = forecast.valueAt(now);
    const icon = pictureOfCondition(condition);
    const range = `${cleanTemperature(forecast.tem2)} ~ ${cleanTemperature(forecast.tem1)}`;
    return icon ? { weather: { icon, text: `${condition.wea} ${range}`, open: this.open } } : noMarks;
  }

  private readonly open = () => this.services.get(pageOpenerKey).open(weatherPageKey);

  private follow(): void {
    const seen = kept(this.seen, this.look());
    if (seen === this.seen) return;
    this.seen = seen;
    this.changes.notify();
  }

  private look(): Seen {
    const weather = this.services.get(appSettingsKey).showWeatherInCalendar
      ? this.services.get(weatherServiceKey).currentCityWeather
      : null;
    return {
      weather,
      hour: weather && Math.floor(this.services.get(deviceKey).clock.now.reading / 3_600_000),
    };
  }
}
