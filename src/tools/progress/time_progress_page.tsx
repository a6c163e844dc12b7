/*
 * Shows the large progress card for the present moment and follows the clock by the minute, with
 * the life item opening the settings.
 */
import { useContext } from 'react';
import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { openLifeSettings } from './open_life_settings.tsx';
import { TimeProgressCard } from './time_progress_card.tsx';
import styles from './time_progress_page.module.css';

export function TimeProgressPage() {
  const services = useContext(ServicesContext);
  const { clock } = services.get(deviceKey);
  // The rounded value changes once for every 60,000 of the reading, and `clock.now` is read afresh
  // on each render.
  useNotifier(services.get(tickerKey).minutes, () => Math.floor(clock.now.reading / 60_000));
  return (
    <div className={styles.progress}>
      <TimeProgressCard size="large" now={clock.now} onOpenLifeSettings={() => openLifeSettings(services)} />
    </div>
  );
}
