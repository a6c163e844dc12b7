/*
 * Offers the styles of one part of a clock as tiles with a still preview. Each preview takes the
 * card's present options and replaces only the index under optionKey, so it shows the style next
 * to the other choices. The picker stores nothing: it reports an index, and the owner passes new
 * options back.
 */
import CheckCircleRounded from '@mui/icons-material/CheckCircleRounded';
import CircleOutlined from '@mui/icons-material/CircleOutlined';
import { DateTime } from '../../../base/time/date_time.ts';
import { ClockCard } from '../clock_card.tsx';
import { type CardOptions, type ClockStyleKey, clockLookOf, clockStyles } from '../clock_options.ts';
import styles from './clock_style_picker.module.css';

interface ClockStylePickerProps {
  readonly optionKey: ClockStyleKey;
  readonly options: CardOptions;
  readonly onChange: (index: number) => void;
}

/** A time at which the hands of a clock stand in nobody's way. */
const sampleTime = DateTime.wall(2026, 10, 25, 10, 10, 30);

/** Lets the user choose a style of a clock. Each is shown as it would look with the other settings. */
export function ClockStylePicker({ optionKey, options, onChange }: ClockStylePickerProps) {
  // clockLookOf limits the index to the styles there are, so one tile is always marked: a stored 9
  // for `flip` counts as 1, and a missing value as 0.
  const selected = clockLookOf(options)[optionKey];
  const kind = optionKey === 'flip' ? 'flipClock' : 'analogClock';
  return (
    <div className={styles.room}>
      <div className={`${styles.tiles} ${optionKey === 'flip' ? styles.two : ''}`}>
        {clockStyles[optionKey].map((name, index) => (
          <button
            key={name}
            type="button"
            aria-pressed={index === selected}
            className={styles.tile}
            onClick={() => {
              // A click on the marked tile reports nothing, which spares the owner a needless
              // change.
              if (index !== selected) onChange(index);
            }}
          >
            <span className={styles.preview} aria-hidden>
              <ClockCard
                kind={kind}
                size="medium"
                time={sampleTime}
                options={{ ...options, [optionKey]: index }}
                isLive={false}
              />
            </span>
            <span className={styles.name}>
              {name}
              {index === selected ? <CheckCircleRounded /> : <CircleOutlined />}
            </span>
          </button>
        ))}
      </div>
    </div>
  );
}
