import type { CSSProperties, ReactNode } from 'react';
import type { DateTime } from '../../../base/time/date_time.ts';
import { cssColor } from '../../../ui_common/look/color.ts';
import { type CityWeather, isNightAt } from '../../service/city_weather.ts';
import { readableColors, weatherBackdropFor } from './weather_backdrop.ts';
import { WeatherScenePainter } from './weather_scene.tsx';
import styles from './weather_sky.module.css';

interface WeatherSkyProps {
  readonly weather: CityWeather | null;
  readonly now: DateTime;
  readonly className?: string | undefined;
  readonly children: ReactNode;
}

/** The sky as it is now, behind the texts about it. */
export function WeatherSky({ weather, now, className = '', children }: WeatherSkyProps) {
  const backdrop = weatherBackdropFor(weather, now);
  const isNight = isNightAt(weather?.dayForecast(now), now);
  const [top, bottom] = readableColors(backdrop).map(cssColor);
  const style = { '--high-sky': top, '--deep-sky': bottom, '--shade': backdrop.shade } as CSSProperties;
  return (
    <div className={`${styles.sky} ${isNight ? styles.night : ''} ${className}`} style={style}>
      <WeatherScenePainter kind={backdrop.kind} isNight={isNight} />
      {children}
    </div>
  );
}
