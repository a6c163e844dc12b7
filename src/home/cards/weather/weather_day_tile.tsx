import type { DateTime } from '../../../base/time/date_time.ts';
import { PillBadge } from '../../../ui_common/cards/pill_badge.tsx';
import { usePalette } from '../../../ui_common/look/app_theme_provider.tsx';
import type { DayForecast } from '../../../weather/service/city_weather.ts';
import { airIndexColor } from './air_index_color.ts';
import { ForecastConditionIcon } from './forecast_condition_icon.tsx';
import styles from './weather_day_tile.module.css';
import { weatherOfDay } from './weather_of_day.ts';

interface WeatherDayTileProps {
  readonly forecast: DayForecast;
  readonly date: DateTime;
  readonly now: DateTime;
  readonly place: string;
  /** Whether the tile has a background of its own. */
  readonly isDecorated: boolean;
}

/** A day in short. The wider it is, the more it tells. */
export function WeatherDayTile(props: WeatherDayTileProps) {
  const { forecast, date, now, place, isDecorated } = props;
  const palette = usePalette();
  const day = weatherOfDay(forecast, date, now, place);
  const { condition, air, humidity, wind } = day;
  return (
    <div
      role="img"
      aria-label={day.spoken}
      className={isDecorated ? `${styles.tile} ${styles.decorated}` : styles.tile}
    >
      <div className={styles.content}>
        <p className={styles.head}>
          <b className={date.isSameDay(now) ? styles.today : ''}>{day.name}</b>
          <span>{day.note}</span>
        </p>
        <div className={styles.main}>
          <ForecastConditionIcon condition={condition} className={styles.icon} />
          <p className={styles.temperatures}>
            <b>{day.temperature}</b>
            <span className={styles.besideIcon}>{day.range}</span>
          </p>
          <p className={styles.words}>
            <span>{condition.wea}</span>
            <span>{day.range}</span>
          </p>
        </div>
        <p className={styles.badges}>
          {condition.wea && (
            <span className={styles.condition}>
              <PillBadge text={condition.wea} color={palette.accent} />
            </span>
          )}
          {air && <PillBadge text={`空气 ${air}`} color={airIndexColor(forecast.air, palette)} />}
          {humidity && <span className={styles.more}>湿度 {humidity}</span>}
          {wind && <span className={styles.more}>{wind}</span>}
        </p>
      </div>
    </div>
  );
}
