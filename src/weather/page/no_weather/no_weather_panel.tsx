import CloudOffOutlined from '@mui/icons-material/CloudOffOutlined';
import CloudSyncOutlined from '@mui/icons-material/CloudSyncOutlined';
import LocationOffOutlined from '@mui/icons-material/LocationOffOutlined';
import LocationOnOutlined from '@mui/icons-material/LocationOnOutlined';
import SyncRounded from '@mui/icons-material/SyncRounded';
import Button from '@mui/material/Button';
import type { WeatherSource } from '../../service/weather_service.ts';
import { GlassPanel } from '../glass_panel.tsx';
import type { WeatherPageState } from '../weather_page.ts';
import { type NoWeatherIcon, noWeatherNotice } from './no_weather_notice.ts';
import styles from './no_weather_panel.module.css';

const icons: Readonly<Record<NoWeatherIcon, typeof SyncRounded>> = {
  loading: SyncRounded,
  location: LocationOnOutlined,
  locationOff: LocationOffOutlined,
  noData: CloudOffOutlined,
  retry: CloudSyncOutlined,
};

interface NoWeatherPanelProps {
  readonly page: WeatherPageState;
  readonly source: WeatherSource;
}

/** What stands in place of the weather: why there is none, and what to do. */
export function NoWeatherPanel({ page, source }: NoWeatherPanelProps) {
  const { isCurrent } = source;
  const { icon, title, text, action } = noWeatherNotice({
    isCurrent,
    isBusy: page.isBusy(source),
    gateStatus: page.weather.gateStatus,
  });
  const Icon = icons[icon];
  return (
    <div className={styles.room}>
      <GlassPanel className={styles.panel}>
        <Icon className={styles.icon} />
        <div role="status">
          <h2>{title}</h2>
          <p>{text}</p>
        </div>
        <div className={styles.buttons}>
          {action && (
            <Button className={styles.main} onClick={() => page.retry(source)}>
              {action}
            </Button>
          )}
          <Button onClick={() => page.openCityManagement()}>{isCurrent ? '切换城市' : '管理城市'}</Button>
        </div>
      </GlassPanel>
    </div>
  );
}
