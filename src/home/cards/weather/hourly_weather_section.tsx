import type { DateTime } from '../../../base/time/date_time.ts';
import { ScrollEdgeRow } from '../../../ui_common/segments/scroll_edge_row.tsx';
import { type NextHour, nextHours } from '../../../weather/page/hours/next_hours.ts';
import { temperatureLine } from '../../../weather/page/hours/temperature_line.ts';
import { cleanTemperature, joinTexts, readTemperature } from '../../../weather/page/weather_texts.ts';
import type { CityWeather } from '../../../weather/service/city_weather.ts';
import { ForecastConditionIcon } from './forecast_condition_icon.tsx';
import { joinParts } from './weather_of_day.ts';
import styles from './weather_sections.module.css';

interface HourlyWeatherSectionProps {
  readonly weather: CityWeather;
  readonly now: DateTime;
}

/** The next 24 hours, with a line through their temperatures. */
export function HourlyWeatherSection({ weather, now }: HourlyWeatherSectionProps) {
  const hours = nextHours(weather, now);
  return (
    <section aria-label="24小时天气" className={styles.box}>
      {hours.length > 0 ? (
        <ScrollEdgeRow>
          <div className={styles.hours}>
            {hours.map(hour => (
              <HourlyWeatherCell key={hour.label} {...hour} />
            ))}
            <TemperatureSparkline temperatures={hours.map(({ forecast }) => readTemperature(forecast.tem))} />
          </div>
        </ScrollEdgeRow>
      ) : (
        <p className={styles.none}>暂无逐小时预报</p>
      )}
    </section>
  );
}

function HourlyWeatherCell({ label, isNow, isNight, forecast }: NextHour) {
  const temperature = cleanTemperature(forecast.tem);
  const texts = [label, joinParts(forecast.wea, temperature), joinTexts(forecast.win, forecast.winSpeed)];
  return (
    <div role="img" aria-label={texts.filter(Boolean).join('\n')} className={styles.cell}>
      <span className={isNow ? styles.now : styles.label}>{label}</span>
      <ForecastConditionIcon condition={{ ...forecast, isNight }} className={styles.icon} />
      <span>{temperature}</span>
    </div>
  );
}

interface TemperatureSparklineProps {
  /** The temperatures hour by hour. Null leaves a gap. */
  readonly temperatures: readonly (number | null)[];
}

function TemperatureSparkline({ temperatures }: TemperatureSparklineProps) {
  const { heights, pieces } = temperatureLine(temperatures);
  // Dots are short lines: WebKit stretches those that have no length at all.
  const dots = heights.map((height, column) =>
    height === null ? '' : `M${column + 0.5} ${1 - height}h.001`,
  );
  return (
    <svg
      aria-hidden="true"
      className={styles.line}
      viewBox={`0 0 ${temperatures.length} 1`}
      preserveAspectRatio="none"
    >
      {pieces.map(points => (
        <polyline key={points} points={points} vectorEffect="non-scaling-stroke" />
      ))}
      <path d={dots.join('')} vectorEffect="non-scaling-stroke" />
    </svg>
  );
}
