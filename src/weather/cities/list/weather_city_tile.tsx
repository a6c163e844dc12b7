import CloudOutlined from '@mui/icons-material/CloudOutlined';
import DragHandleRounded from '@mui/icons-material/DragHandleRounded';
import LocationOnOutlined from '@mui/icons-material/LocationOnOutlined';
import RemoveCircleOutlineRounded from '@mui/icons-material/RemoveCircleOutlineRounded';
import CircularProgress from '@mui/material/CircularProgress';
import { deviceKey, tickerKey } from '../../../app_state/device_services.ts';
import { DateTime } from '../../../base/time/date_time.ts';
import { CvAppBarActionButton } from '../../../ui_common/rows/cv_app_bar_action_button.tsx';
import { RowButton } from '../../../ui_common/rows/row_button.tsx';
import type { useDragToSort } from '../../../ui_common/sorting/use_drag_to_sort.tsx';
import { useService } from '../../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../../ui_common/state/use_notifier.tsx';
import { cleanTemperature } from '../../page/weather_texts.ts';
import type { DayForecast } from '../../service/city_weather.ts';
import type { WeatherSource } from '../../service/weather_service.ts';
import { WeatherIcon, weatherIconAddress } from '../../weather_icon.tsx';
import { AirQualityBadge } from './air_quality_badge.tsx';
import type { WeatherCityListState } from './weather_city_list.ts';
import styles from './weather_city_tile.module.css';

interface WeatherCityTileProps {
  readonly list: WeatherCityListState;
  readonly source: WeatherSource;
  readonly handle: ReturnType<typeof useDragToSort>;
}

/** A place with its weather of today; while the places are edited, with what removes and moves it. */
export function WeatherCityTile({ list, source, handle }: WeatherCityTileProps) {
  const { editing, mayEdit, weather } = list;
  const { clock } = useService(deviceKey);
  const hour = useNotifier(useService(tickerKey).minutes, () => Math.floor(clock.now.reading / 3_600_000));
  const known = weather.weatherOf(source.id);
  const day = known?.dayForecast(known.timeThere(DateTime.ofReading(hour * 3_600_000)));
  const isActive = source.id === weather.activeSourceId;
  const { name, regions } = list.cityRowTitle(source);
  const texts = (
    <>
      {source.isCurrent && (
        <LocationOnOutlined
          className={styles.pin}
          // Nothing but this icon tells the place from the city that it is called after.
          {...(name !== '当前位置' && { titleAccess: '当前位置' })}
        />
      )}
      <span className={styles.names}>
        <span className={styles.title}>
          <b>{name}</b>
          {regions.map(region => `, ${region}`)}
        </span>
        {day && <AirQualityBadge level={day.airLevel} />}
      </span>
    </>
  );

  function remove(button: HTMLElement): void {
    // The focus goes to the next button, so that several places can be removed one after the other by keyboard.
    const row = button.closest('li');
    const next = row?.nextElementSibling ?? row?.previousElementSibling;
    next?.querySelector<HTMLElement>(`.${styles.remove}`)?.focus();
    list.remove(source);
  }

  return (
    <li className={isActive ? `${styles.tile} ${styles.active}` : styles.tile}>
      {editing ? (
        <>
          <span className={styles.texts}>{texts}</span>
          {mayEdit && (
            <>
              <CvAppBarActionButton
                icon={<RemoveCircleOutlineRounded />}
                tooltip="删除"
                aria-label={`删除${name}`}
                className={styles.remove ?? ''}
                onClick={({ currentTarget }) => remove(currentTarget)}
              />
              <CvAppBarActionButton
                icon={<DragHandleRounded />}
                tooltip={`拖动排序${name}`}
                className={styles.handle ?? ''}
                onClick={() => {}}
                {...handle}
              />
            </>
          )}
        </>
      ) : (
        <RowButton
          className={styles.texts}
          aria-current={isActive || undefined}
          onClick={() => list.choose(source)}
        >
          {texts}
          {source.isCurrent && list.locating ? (
            <CircularProgress size={20} aria-label="正在定位" />
          ) : (
            <WeatherOfDay day={day} />
          )}
        </RowButton>
      )}
    </li>
  );
}

function WeatherOfDay({ day }: { readonly day: DayForecast | null | undefined }) {
  return (
    <span className={styles.weather}>
      {day && `${cleanTemperature(day.tem2)}/${cleanTemperature(day.tem1)}`}
      {day && weatherIconAddress(day.weaImg) ? (
        <WeatherIcon name={day.weaImg} size={32} label={day.wea} />
      ) : (
        <CloudOutlined className={styles.unknown} />
      )}
    </span>
  );
}
