import type { CSSProperties } from 'react';
import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import { clockText } from '../../calendar_core/days/date_texts.ts';
import scrollStyles from '../../ui_common/scroll/scrolled_grid.module.css';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import type { GridHands } from './by_hand/grid_hands.ts';
import { HandTimes } from './by_hand/hand_tiles.tsx';
import styles from './time_axis.module.css';
import type { TimeGridState } from './time_grid.ts';

const hours = Array.from({ length: 25 }, (_, hour) => hour);

interface TimeAxisProps {
  readonly hands: GridHands;
  /** How many minutes are as high as a line of text. */
  readonly lineMinutes: number;
}

/** Names the hours, and says what time it is. */
export function TimeAxis({ hands, lineMinutes }: TimeAxisProps) {
  const { time, hour: now } = useNow();
  // An hour that the present time would half cover is hidden.
  const visibilityOf = (hour: number) => (Math.abs(hour - now) * 60 < lineMinutes ? 'hidden' : undefined);
  return (
    <div className={`${scrollStyles.axis} ${styles.axis}`}>
      {hours.map(hour => (
        <span
          key={hour}
          className={styles.hour}
          style={{ top: `${(100 * hour) / 24}%`, visibility: visibilityOf(hour) }}
        >
          {hour}时
        </span>
      ))}
      <time className={styles.now} style={{ '--hour': now } as CSSProperties}>
        {time}
      </time>
      <HandTimes hands={hands} />
    </div>
  );
}

/** The line of the present time, across all days in sight while today is one of them. */
export function NowLine({ state }: { readonly state: TimeGridState }) {
  const { hour } = useNow();
  const isShown = useNotifier(state.strip, () => state.isTodayInSight);
  return (
    isShown && (
      <div aria-hidden className={styles.present} style={{ top: `${(100 * hour) / 24}%` }}>
        <div className={styles.line} />
      </div>
    )
  );
}

function useNow(): { readonly time: string; readonly hour: number } {
  const { clock } = useService(deviceKey);
  const time = useNotifier(useService(tickerKey).minutes, () => clockText(clock.now));
  const { hour, minute } = clock.now;
  return { time, hour: hour + minute / 60 };
}
