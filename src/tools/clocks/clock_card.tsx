import type { DateTime } from '../../base/time/date_time.ts';
import styles from './clock_card.module.css';
import { ClockFacePainter } from './clock_face_painter.tsx';
import { type CardOptions, type ClockKind, type ClockSize, clockLookOf } from './clock_options.ts';
import { formatClockTime, formatMonthDayWeekday } from './clock_texts.ts';
import { FlipClock } from './flip_clock.tsx';
import { useClockTime } from './use_clock_time.tsx';
import { WorldClock } from './world_clock.tsx';

interface ClockCardProps {
  readonly kind: ClockKind;
  readonly size: ClockSize;
  /** The time on a clock that is not live. */
  readonly time: DateTime;
  /** The options as the card stores them. */
  readonly options: CardOptions;
  /** Whether the clock shows the present time and goes on by itself. */
  readonly isLive: boolean;
  /** Room that is kept free for the title of the card, in pixels. */
  readonly topInset?: number;
}

/** A clock, as large as its parent lets it be. */
export function ClockCard({ kind, size, time, options, isLive, topInset = 0 }: ClockCardProps) {
  const look = clockLookOf(options);
  const { showsSeconds } = look;
  const moment = useClockTime(isLive, showsSeconds) ?? time;
  if (kind === 'worldClock') {
    return <WorldClock {...{ size, options, moment, showsSeconds, topInset }} sweeps={isLive} />;
  }

  const shown = moment.toDeviceTime();
  const title = kind === 'flipClock' ? '翻页时钟' : '模拟时钟';
  const label = [title, formatClockTime(shown, showsSeconds), formatMonthDayWeekday(shown)].join('，');
  return (
    <div role="img" aria-label={label} className={styles.clock} style={{ paddingTop: topInset }}>
      {kind === 'flipClock' ? (
        <FlipClock
          time={shown}
          showsSeconds={showsSeconds}
          hasWholeCards={look.flip === 1}
          isAnimated={isLive}
        />
      ) : (
        <ClockFacePainter {...look} time={shown} sweeps={isLive && look.isSmooth} />
      )}
    </div>
  );
}
