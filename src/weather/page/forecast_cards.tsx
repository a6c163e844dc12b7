import BarChartRounded from '@mui/icons-material/BarChartRounded';
import CalendarViewWeekRounded from '@mui/icons-material/CalendarViewWeekRounded';
import FavoriteBorderRounded from '@mui/icons-material/FavoriteBorderRounded';
import ScheduleRounded from '@mui/icons-material/ScheduleRounded';
import { deviceKey } from '../../app_state/device_services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { useOutsideLink } from '../../ui_common/links/use_outside_link.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import type { CityWeather } from '../service/city_weather.ts';
import { hourlyCardSubtitle, lifeIndices, weatherDetails } from './details/weather_details.ts';
import { WeatherTileGrid } from './details/weather_tile_grid.tsx';
import styles from './forecast_cards.module.css';
import { GlassCard } from './glass_panel.tsx';
import { HourlyForecastStrip } from './hours/hourly_forecast_strip.tsx';
import { nextHours } from './hours/next_hours.ts';
import { SevenDayForecastList } from './week/seven_day_forecast_list.tsx';
import { weekForecast } from './week/week_forecast.ts';

interface ForecastCardsProps {
  readonly weather: CityWeather;
  readonly now: DateTime;
}

/** All that is known of a place: its hours, its week, and today in detail. */
export function ForecastCards({ weather, now }: ForecastCardsProps) {
  const today = weather.dayForecast(now);
  const hours = nextHours(weather, now);
  const { servers } = useService(deviceKey);
  const openLink = useOutsideLink();
  const indices = today ? lifeIndices(today) : [];
  return (
    <div className={styles.cards}>
      <GlassCard
        icon={ScheduleRounded}
        title="24小时天气预报"
        subtitle={today ? hourlyCardSubtitle(today, now) : undefined}
      >
        {hours.length > 0 ? <HourlyForecastStrip hours={hours} /> : <p>暂无逐小时预报</p>}
      </GlassCard>
      <GlassCard icon={CalendarViewWeekRounded} title="7天天气预报">
        <SevenDayForecastList days={weekForecast(weather, now.date)} today={now.date} />
      </GlassCard>
      {today && (
        <GlassCard icon={BarChartRounded} title="天气指数" className={styles.half}>
          <WeatherTileGrid details={weatherDetails(today, now)} />
        </GlassCard>
      )}
      {indices.length > 0 && (
        <GlassCard icon={FavoriteBorderRounded} title="生活指数" className={styles.half}>
          <WeatherTileGrid details={indices} />
        </GlassCard>
      )}
      {!servers.weather && (
        <p className={styles.source}>
          天气数据来自{' '}
          <a href="https://open-meteo.com/" onClick={openLink}>
            Open-Meteo.com
          </a>
        </p>
      )}
    </div>
  );
}
