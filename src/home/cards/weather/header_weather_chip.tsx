import { deviceKey, tickerKey } from '../../../app_state/device_services.ts';
import { TitledTooltip } from '../../../ui_common/rows/titled_tooltip.tsx';
import { useService } from '../../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../../ui_common/state/use_notifier.tsx';
import { cleanTemperature, missingValue } from '../../../weather/page/weather_texts.ts';
import { weatherServiceKey } from '../../../weather/service/weather_service.ts';
import { ForecastConditionIcon } from './forecast_condition_icon.tsx';
import styles from './header_weather_chip.module.css';
import { joinParts } from './weather_of_day.ts';

/** The weather of today beside a title, once it is known. */
export function HeaderWeatherChip() {
  const { clock } = useService(deviceKey);
  const weather = useService(weatherServiceKey);
  useNotifier(useService(tickerKey).minutes, () => Math.floor(clock.now.reading / 3_600_000));
  const shown = useNotifier(weather.weatherRevision, () => weather.currentCityWeather);
  const now = shown?.timeThere(clock.now) ?? clock.now;
  const day = shown?.dayForecast(now);
  const [lowest, highest] = [cleanTemperature(day?.tem2 ?? ''), cleanTemperature(day?.tem1 ?? '')];
  if (!day || lowest === missingValue || highest === missingValue) return null;
  const condition = day.valueAt(now);
  const range = `${lowest}–${highest}`;
  const text = joinParts(day.city, condition.wea, range);
  return (
    <TitledTooltip message={text}>
      <span role="img" aria-label={text} className={styles.chip}>
        <ForecastConditionIcon condition={condition} className={styles.icon} />
        {range}
      </span>
    </TitledTooltip>
  );
}
