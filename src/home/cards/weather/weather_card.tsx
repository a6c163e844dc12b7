import CloudOutlined from '@mui/icons-material/CloudOutlined';
import type { DateTime } from '../../../base/time/date_time.ts';
import { EmptyState } from '../../../ui_common/cards/empty_state.tsx';
import { PartHints } from '../../../ui_common/hints/part_hints.tsx';
import { useService } from '../../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../../ui_common/state/use_notifier.tsx';
import { weekForecast } from '../../../weather/page/week/week_forecast.ts';
import type { CityWeather } from '../../../weather/service/city_weather.ts';
import { weatherServiceKey } from '../../../weather/service/weather_service.ts';
import type { CardSize } from '../../boards/card_size.ts';
import type { CardProps } from '../card_props.ts';
import { PressedCard } from '../days/pressed_card.tsx';
import { useCardTime } from '../days/use_card_time.tsx';
import { ForecastConditionIcon } from './forecast_condition_icon.tsx';
import { HourlyWeatherSection } from './hourly_weather_section.tsx';
import { hasPlace } from './open_weather.ts';
import { SevenDayWeatherSection } from './seven_day_weather_section.tsx';
import styles from './weather_card.module.css';
import { WeatherDayTile } from './weather_day_tile.tsx';

const fineWeather = { wea: '多云', weaImg: 'yun' };

/** 天气: today; with more room also the next day, or the hours and the week. A press tells all of it. */
export function WeatherCard(props: CardProps) {
  const { size, actions } = props;
  const service = useService(weatherServiceKey);
  const weather = useNotifier(service.changes, () => service.currentCityWeather);
  const isReady = useNotifier(service.changes, () => hasPlace(service));
  const deviceTime = useCardTime(props);
  const now = weather?.timeThere(deviceTime) ?? deviceTime;
  if (!isReady) {
    return (
      <PressedCard label="选择城市" actions={actions}>
        <div className={styles.invitation}>
          <ForecastConditionIcon condition={fineWeather} className={styles.sun} />
          选择城市或开启定位
        </div>
      </PressedCard>
    );
  }
  return (
    <PressedCard label="打开天气" actions={actions}>
      <PartHints
        className={styles.card}
        parts="[role=img]"
        hintOf={part => <LinesOfHint text={part.ariaLabel ?? ''} />}
        onClick={() => actions?.open()}
      >
        <TodayWeatherCardBody {...{ size, weather, now }} />
      </PartHints>
    </PressedCard>
  );
}

function LinesOfHint({ text }: { readonly text: string }) {
  const [title, ...lines] = text.split('\n');
  return (
    <>
      <strong className={styles.line}>{title}</strong>
      {lines.map(line => (
        <span key={line} className={styles.line}>
          {line}
        </span>
      ))}
    </>
  );
}

interface TodayWeatherCardBodyProps {
  readonly size: CardSize;
  readonly weather: CityWeather | null;
  readonly now: DateTime;
}

function TodayWeatherCardBody({ size, weather, now }: TodayWeatherCardBodyProps) {
  const days = weather ? weekForecast(weather, now.date) : [];
  const today = days.find(({ date }) => date.isSameDay(now));
  const next = size === 'medium' && days.find(({ date }) => date.daysSince(now) > 0);
  const isLarge = size === 'large' && days.length > 0;
  const place = weather?.city || '我的位置';
  const tile = today ? (
    <WeatherDayTile {...today} {...{ now, place }} isDecorated={isLarge || Boolean(next)} />
  ) : (
    <EmptyState
      look="section"
      icon={CloudOutlined}
      {...(isLarge ? { text: '暂无今日天气' } : noWeather(size))}
    />
  );
  if (weather && isLarge) {
    return (
      <div className={styles.large}>
        {tile}
        <HourlyWeatherSection {...{ weather, now }} />
        <SevenDayWeatherSection days={days} today={now.date} />
      </div>
    );
  }
  return (
    <div className={styles.tiles}>
      {tile}
      {next && <WeatherDayTile {...next} {...{ now, place }} isDecorated />}
    </div>
  );
}

function noWeather(size: CardSize) {
  const text = '天气暂未更新，点击查看';
  return size === 'small' ? { text } : { text: '今天的天气', hint: text };
}
