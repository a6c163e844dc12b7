import type { CSSProperties } from 'react';
import { ScrollEdgeRow } from '../../../ui_common/segments/scroll_edge_row.tsx';
import { WeatherIcon } from '../../weather_icon.tsx';
import { cleanTemperature, readTemperature } from '../weather_texts.ts';
import styles from './hourly_forecast_strip.module.css';
import type { NextHour } from './next_hours.ts';
import { temperatureLine } from './temperature_line.ts';

/** The hours side by side, with a line through their temperatures. */
export function HourlyForecastStrip({ hours }: { readonly hours: readonly NextHour[] }) {
  const { heights, pieces } = temperatureLine(hours.map(({ forecast }) => readTemperature(forecast.tem)));
  return (
    <div className={styles.strip}>
      <ScrollEdgeRow>
        <ol className={styles.hours}>
          <svg
            className={styles.line}
            viewBox={`0 0 ${hours.length} 1`}
            preserveAspectRatio="none"
            aria-hidden="true"
          >
            {pieces.map(points => (
              <polyline key={points} points={points} vectorEffect="non-scaling-stroke" />
            ))}
          </svg>
          {hours.map(({ label, forecast, isNow, isNight }, place) => (
            <li key={label} data-now={isNow || undefined}>
              <span className={styles.label}>{label}</span>
              <WeatherIcon name={forecast.weaImg} label={forecast.wea} isNight={isNight} size={22} />
              <span
                className={heights[place] === null ? styles.missing : styles.temperature}
                style={{ '--height': heights[place] ?? 0.5 } as CSSProperties}
              >
                {cleanTemperature(forecast.tem)}
              </span>
            </li>
          ))}
        </ol>
      </ScrollEdgeRow>
    </div>
  );
}
