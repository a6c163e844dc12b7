import LocationCityRounded from '@mui/icons-material/LocationCityRounded';
import NearMeRounded from '@mui/icons-material/NearMeRounded';
import ButtonBase from '@mui/material/ButtonBase';
import type { WeatherSource } from '../../service/weather_service.ts';
import type { WeatherPageState } from '../weather_page.ts';
import {
  cleanTemperature,
  currentConditionText,
  currentTemperatureText,
  missingValue,
} from '../weather_texts.ts';
import styles from './source_tile.module.css';

interface SourceTileProps {
  readonly page: WeatherPageState;
  readonly source: WeatherSource;
  readonly isShown: boolean;
  readonly onClick: () => void;
}

export function SourceTile({ page, source, isShown, onClick }: SourceTileProps) {
  const { id, isCurrent, name } = source;
  const service = page.weather;
  const weather = service.weatherOf(id);
  const now = page.timeIn(source);
  const today = weather?.dayForecast(now);
  const noWeather = isCurrent ? '定位天气' : '暂无天气';
  const Icon = isCurrent ? NearMeRounded : LocationCityRounded;
  return (
    <ButtonBase className={styles.tile} aria-current={isShown || undefined} onClick={onClick}>
      <span className={styles.name}>
        <Icon fontSize="inherit" />
        <span>{name}</span>
      </span>
      <span className={styles.temperature}>{today ? currentTemperatureText(today, now) : missingValue}</span>
      <span className={styles.condition}>
        {today ? currentConditionText(today, now) : weather ? '暂无今日天气' : noWeather}
        {id === service.activeSourceId && <i />}
      </span>
      <span className={styles.range}>
        {today
          ? `${cleanTemperature(today.tem2)} / ${cleanTemperature(today.tem1)}`
          : `${missingValue} / ${missingValue}`}
      </span>
    </ButtonBase>
  );
}
