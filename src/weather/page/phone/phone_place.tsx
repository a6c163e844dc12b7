import type { UIEvent } from 'react';
import type { WeatherSource } from '../../service/weather_service.ts';
import { ForecastCards } from '../forecast_cards.tsx';
import { NoWeatherPanel } from '../no_weather/no_weather_panel.tsx';
import { WeatherSky } from '../sky/weather_sky.tsx';
import type { WeatherPageState } from '../weather_page.ts';
import { cleanTemperature, currentConditionText, currentTemperatureText } from '../weather_texts.ts';
import { PageDots } from './page_dots.tsx';
import styles from './phone_place.module.css';

interface PhonePlaceProps {
  readonly page: WeatherPageState;
  readonly source: WeatherSource;
}

const isStyledByScrolling = CSS.supports('animation-timeline: scroll()');

function tellScrolled({ currentTarget: { parentElement, scrollTop } }: UIEvent): void {
  parentElement?.style.setProperty('--scrolled', String(scrollTop));
}

/** The weather of one place. While its cards are scrolled over the sky, the large head becomes a small one. */
export function PhonePlace({ page, source }: PhonePlaceProps) {
  const now = page.timeIn(source);
  const weather = page.weather.weatherOf(source.id);
  const today = weather?.dayForecast(now);
  const condition = today ? currentConditionText(today, now) : '暂无今日天气';
  const dots = <PageDots sources={page.sources} shown={source} />;
  return (
    <WeatherSky weather={weather} now={now} className={styles.place}>
      {weather && weather.days.length > 0 ? (
        <>
          <header className={styles.head}>
            <h1>{source.name}</h1>
            {dots}
            {today && (
              <>
                <p className={styles.temperature}>{currentTemperatureText(today, now)}</p>
                <p className={styles.range}>
                  最高 {cleanTemperature(today.tem1)}&ensp;最低 {cleanTemperature(today.tem2)}
                </p>
              </>
            )}
            <p className={styles.condition}>{condition}</p>
          </header>
          <div className={styles.smallHead} aria-hidden="true">
            <p className={styles.name}>{source.name}</p>
            {dots}
            <p className={styles.now}>
              {today && `${currentTemperatureText(today, now)}  |  `}
              {condition}
            </p>
          </div>
          <div className={styles.scroller} onScroll={isStyledByScrolling ? undefined : tellScrolled}>
            <ForecastCards weather={weather} now={now} />
          </div>
        </>
      ) : (
        <div className={styles.empty}>
          <header className={styles.head}>
            <h1>{source.name}</h1>
            {dots}
          </header>
          <NoWeatherPanel page={page} source={source} />
        </div>
      )}
    </WeatherSky>
  );
}
