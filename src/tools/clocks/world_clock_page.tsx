/*
 * Shows one small clock card per city, with a button that opens the settings. WorldClockPageState
 * supplies the options; changes made in the settings go back to it, and its update brings the new
 * cards.
 */
import TuneRounded from '@mui/icons-material/TuneRounded';
import { useContext } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import { CardShell } from '../../ui_common/cards/card_shell.tsx';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { PageHeader } from '../../ui_common/pages/page_header.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { ClockCard } from './clock_card.tsx';
import { showWorldClockSettings } from './settings/world_clock_settings_panel.tsx';
import styles from './world_clock_page.module.css';
import { WorldClockPageState } from './world_clock_page.ts';
import { WorldClockSettings } from './world_clock_settings.ts';

/** 世界时钟: a clock for each city or, without cities, the one of this place. */
export function WorldClockPage() {
  const services = useContext(ServicesContext);
  const page = useViewState(WorldClockPageState, services);
  const { options } = page;
  const time = services.get(deviceKey).clock.now;
  const { cities } = new WorldClockSettings(options);

  // No size is passed, so the settings leave out the preview and the choice of a shown city: this
  // page shows them all.
  const openSettings = () =>
    showWorldClockSettings(services.get(presenterKey), {
      options,
      // The promise can be dropped because change handles a failed write itself.
      onChange: changed => void page.change(changed),
    });
  // Each card gets the same options with its own worldCityIndex, which is not stored. Three cities
  // give the indexes 0, 1 and 2. An empty list still gives index 0, and that card shows local
  // time.
  return (
    <div className={styles.page}>
      <PageHeader title="世界时钟">
        <CvAppBarActionButton icon={<TuneRounded />} tooltip="设置" size={44} onClick={openSettings} />
      </PageHeader>
      <main className={styles.clocks}>
        {[...Array(Math.max(cities.length, 1)).keys()].map(worldCityIndex => (
          <CardShell key={worldCityIndex} className={styles.clock}>
            <ClockCard
              kind="worldClock"
              size="small"
              time={time}
              options={{ ...options, worldCityIndex }}
              isLive
            />
          </CardShell>
        ))}
      </main>
    </div>
  );
}
