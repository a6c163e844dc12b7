import { Hint } from '../../ui_common/hints/hint.tsx';
import type { WeatherMark } from './day_marks.ts';
import styles from './day_weather_icon.module.css';

interface DayWeatherIconProps {
  readonly weather: WeatherMark;
  /** Whether the icon is only to look at: a press there belongs to the day. */
  readonly isPassive?: boolean | undefined;
}

/** The weather of a day, as small as a mark. A press tells more of it and leaves the chosen day as it is. */
export function DayWeatherIcon({ weather: { icon, text, open }, isPassive = false }: DayWeatherIconProps) {
  return (
    <Hint title={text} isForMouseOnly>
      {open && !isPassive ? (
        <button type="button" tabIndex={-1} className={styles.button} onClick={open}>
          <img src={icon} alt="" className={styles.icon} />
        </button>
      ) : (
        <img src={icon} alt={text} className={styles.icon} />
      )}
    </Hint>
  );
}
