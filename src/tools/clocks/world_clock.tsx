/*
 * Draws the cities of a world clock card at one moment. The options become settings, cityTimesOf
 * picks the cities and works out their local times, and each is drawn with the same elements
 * whatever the size. The style sheet then arranges them by the class of the size.
 */
import type { CSSProperties } from 'react';
import type { DateTime } from '../../base/time/date_time.ts';
import { monthDayText } from '../../calendar_core/days/date_texts.ts';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';
import { TitledTooltip } from '../../ui_common/rows/titled_tooltip.tsx';
import { ClockFacePainter } from './clock_face_painter.tsx';
import type { CardOptions, ClockSize } from './clock_options.ts';
import { formatClockTime, formatMonthDayWeekday } from './clock_texts.ts';
import styles from './world_clock.module.css';
import { WorldClockSettings } from './world_clock_settings.ts';
import { type CityTime, cityTimesOf } from './world_clock_times.ts';

interface WorldClockProps {
  readonly size: ClockSize;
  readonly options: CardOptions;
  readonly moment: DateTime;
  readonly showsSeconds: boolean;
  readonly sweeps: boolean;
  readonly topInset: number;
}

/**
 * The rest, showsSeconds and sweeps, goes unchanged to each city. A small card asks for one city,
 * others for up to three; an empty list gives one entry with local time. Keys are places, since
 * names can repeat.
 */
export function WorldClock({ size, options, moment, topInset, ...clock }: WorldClockProps) {
  const cities = cityTimesOf(new WorldClockSettings(options), moment, size === 'small');
  return (
    <div
      className={`${styles.cities} ${styles[size]}`}
      style={{ '--inset': `${topInset}px` } as CSSProperties}
    >
      {[...cities.entries()].map(([place, city]) => (
        <City key={place} city={city} size={size} {...clock} />
      ))}
    </div>
  );
}

interface CityProps {
  readonly city: CityTime;
  readonly size: ClockSize;
  readonly showsSeconds: boolean;
  readonly sweeps: boolean;
}

/** A city on a clock. All sizes hold the same texts; the style sheet says which of them there is room for. */
function City({ city, size, showsSeconds, sweeps }: CityProps) {
  // The time is already the wall time of the city, so its date can differ from that of the device.
  const { name, time, offsetText, isDaylight } = city;
  const clockTime = formatClockTime(time, showsSeconds);
  // The full text for the tooltip and the label. The visible text below is built in pieces, so
  // that the style sheet can treat the summer time part separately.
  const offset = isDaylight ? `${offsetText} · 夏令时` : offsetText;
  // As an image with a label, the city is read out as one sentence, including texts that its size
  // has no room for.
  return (
    <TitledTooltip title={name} message={offset}>
      <div
        role="img"
        aria-label={[name, clockTime, formatMonthDayWeekday(time), offset].join('，')}
        className={styles.city}
      >
        <div className={styles.parts}>
          <b className={styles.name}>{name}</b>
          {size !== 'medium' && (
            <div className={styles.dial}>
              <ClockFacePainter time={time} showsSeconds={showsSeconds} sweeps={sweeps && size === 'large'} />
            </div>
          )}
          <time className={styles.time}>{clockTime}</time>
          <span className={styles.date}>
            {monthDayText(time)}
            <span className={styles.more}>{`  ${weekdayLabel(time.weekday, '周')}`}</span>
          </span>
          <span className={styles.offset}>
            {offsetText}
            {isDaylight && <span className={styles.more}> · 夏令时</span>}
          </span>
        </div>
      </div>
    </TitledTooltip>
  );
}
