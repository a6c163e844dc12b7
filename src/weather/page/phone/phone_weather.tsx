import AddLocationAltOutlined from '@mui/icons-material/AddLocationAltOutlined';
import { Pager } from '../../../ui_common/pager/pager.tsx';
import { CvAppBarActionButton } from '../../../ui_common/rows/cv_app_bar_action_button.tsx';
import { LeadingButton } from '../leading_button.tsx';
import type { WeatherPageState } from '../weather_page.ts';
import { PhonePlace } from './phone_place.tsx';
import styles from './phone_weather.module.css';

/** The page on a phone: one place beside the other, to be swiped. */
export function PhoneWeather({ page }: { readonly page: WeatherPageState }) {
  const { index, sources } = page;
  return (
    <div className={styles.page}>
      <Pager
        index={index}
        count={sources.length}
        onIndexChange={next => page.show(next)}
        page={place => {
          const source = sources[place];
          return source && <PhonePlace page={page} source={source} />;
        }}
      />
      <div className={styles.buttons}>
        <LeadingButton />
        <CvAppBarActionButton
          icon={<AddLocationAltOutlined />}
          tooltip="管理城市"
          size={44}
          onClick={() => page.openCityManagement()}
        />
      </div>
    </div>
  );
}
