import WbSunnyOutlined from '@mui/icons-material/WbSunnyOutlined';
import type { DateTime } from '../../../base/time/date_time.ts';
import { pictureOfCondition } from '../../condition_pictures.ts';
import { describeAir } from '../details/weather_details.ts';
import { cleanTemperature, missingValue, windText } from '../weather_texts.ts';
import styles from './seven_day_forecast_list.module.css';
import {
  forecastDateLabel,
  forecastDayLabel,
  rangesOfWeek,
  type TemperatureRange,
  type WeekDay,
} from './week_forecast.ts';

interface SevenDayForecastListProps {
  readonly days: readonly WeekDay[];
  readonly today: DateTime;
}

/** The days of a week, one below the other. With more room the list also tells of air, wind and date. */
export function SevenDayForecastList({ days, today }: SevenDayForecastListProps) {
  if (days.length === 0) return <p className={styles.none}>暂无天气预报</p>;
  const ranges = rangesOfWeek(days);
  return (
    <div className={styles.room}>
      <ol className={styles.days}>
        {!days[0]?.date.isSameDay(today) && <li className={styles.none}>今天 · 暂无预报</li>}
        {days.map(({ date, forecast }, place) => {
          const condition = forecast.weaDay || forecast.wea;
          return (
            <li key={date.epochDay} data-today={date.isSameDay(today) || undefined}>
              <span className={styles.date}>{forecastDateLabel(date)}</span>
              <span className={styles.name}>{forecastDayLabel(date, today)}</span>
              <DayPicture wea={condition} weaImg={forecast.weaDayImg || forecast.weaImg} />
              <span className={styles.condition}>{condition || missingValue}</span>
              <span className={styles.wind}>{windText(forecast)}</span>
              <AirQualityChip quality={describeAir(forecast)} />
              <span className={styles.low}>{cleanTemperature(forecast.tem2)}</span>
              <TemperatureRangeBar range={ranges[place] ?? null} />
              <span className={styles.high}>{cleanTemperature(forecast.tem1)}</span>
            </li>
          );
        })}
      </ol>
    </div>
  );
}

function DayPicture(condition: { readonly wea: string; readonly weaImg: string }) {
  const picture = pictureOfCondition(condition);
  if (!picture) return <WbSunnyOutlined className={styles.picture} />;
  return <img className={styles.picture} src={picture} alt="" />;
}

function AirQualityChip({ quality }: { readonly quality: ReturnType<typeof describeAir> }) {
  return (
    <span className={styles.air}>
      {quality && <span style={{ borderColor: quality.color ?? undefined }}>{quality.text}</span>}
    </span>
  );
}

function TemperatureRangeBar({ range }: { readonly range: TemperatureRange | null }) {
  return (
    <span className={styles.bar}>
      {range && (
        <span style={{ left: `${100 * range.start}%`, width: `${100 * (range.end - range.start)}%` }} />
      )}
    </span>
  );
}
