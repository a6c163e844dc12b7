import AddLocationAltOutlined from '@mui/icons-material/AddLocationAltOutlined';
import CloseRounded from '@mui/icons-material/CloseRounded';
import { usePageFrame } from '../../../ui_common/pages/page_frame.tsx';
import { CvAppBarActionButton } from '../../../ui_common/rows/cv_app_bar_action_button.tsx';
import { ForecastCards } from '../forecast_cards.tsx';
import { GlassPanel } from '../glass_panel.tsx';
import { LeadingButton } from '../leading_button.tsx';
import { NoWeatherPanel } from '../no_weather/no_weather_panel.tsx';
import { WeatherSky } from '../sky/weather_sky.tsx';
import type { WeatherPageState } from '../weather_page.ts';
import { cleanTemperature, currentConditionText, currentTemperatureText } from '../weather_texts.ts';
import { SourceTile } from './source_tile.tsx';
import styles from './wide_weather.module.css';

/** The page in a wide window: all places, and beside them the weather of one. */
export function WideWeather({ page }: { readonly page: WeatherPageState }) {
  const { close } = usePageFrame().exits;
  const { sources, index } = page;
  const source = sources[index];
  if (!source) return null;
  const now = page.timeIn(source);
  const weather = page.weather.weatherOf(source.id);
  const today = weather?.dayForecast(now);
  const hasDays = weather !== null && weather.days.length > 0;
  return (
    <WeatherSky weather={weather} now={now} className={styles.page}>
      <GlassPanel className={styles.places}>
        <div className={styles.placesHead}>
          <h2>城市</h2>
          <CvAppBarActionButton
            icon={<AddLocationAltOutlined />}
            tooltip="管理城市"
            density="compact"
            iconSize={20}
            onClick={() => page.openCityManagement()}
          />
        </div>
        <ul>
          {sources.map((listed, place) => (
            <li key={listed.id}>
              <SourceTile
                page={page}
                source={listed}
                isShown={place === index}
                onClick={() => page.show(place)}
              />
            </li>
          ))}
        </ul>
      </GlassPanel>
      <div className={styles.place}>
        <header>
          <LeadingButton />
          {today && <p className={styles.temperature}>{currentTemperatureText(today, now)}</p>}
          <div>
            <h1>{source.name}</h1>
            {hasDays && (
              <p>
                {today ? currentConditionText(today, now) : '暂无今日天气'}
                {today && `\u2003${cleanTemperature(today.tem1)} / ${cleanTemperature(today.tem2)}`}
              </p>
            )}
          </div>
          {close && <CvAppBarActionButton icon={<CloseRounded />} tooltip="关闭" onClick={close} />}
        </header>
        {hasDays ? (
          <div key={source.id} className={styles.scroller}>
            <ForecastCards weather={weather} now={now} />
          </div>
        ) : (
          <NoWeatherPanel page={page} source={source} />
        )}
      </div>
    </WeatherSky>
  );
}
