/*
 * Draws a round clock from stacked SVG layers: a still dial, the hour and minute hands, and a
 * second hand in a layer of its own. The layers share one coordinate system with the centre at 0,
 * 0 and a radius of 100. The time sets the angles on each render, while useSweepingHand gets hold
 * of the second hand's layer to turn it between renders. The dial is memoized, so a tick redraws
 * only the hands.
 */
import { memo } from 'react';
import type { DateTime } from '../../base/time/date_time.ts';
import styles from './clock_face_painter.module.css';
import { useSweepingHand } from './use_sweeping_hand.tsx';

interface ClockFacePainterProps {
  readonly time: DateTime;
  readonly showsSeconds: boolean;
  /** Whether the second hand turns without steps, by itself. */
  readonly sweeps?: boolean;
  /** Indexes of the chosen styles in `clockStyles`. */
  readonly dial?: number;
  readonly hands?: number;
}

/**
 * The order must match the `hands` styles, as the index picks the colour.
 */
const handColors = ['var(--cv-accent-text)', 'var(--cv-error)', '#b38b43', 'var(--cv-text)'];

/** A round clock, as large as its parent lets it be. All lengths are hundredths of its radius. */
export function ClockFacePainter(props: ClockFacePainterProps) {
  const { time, showsSeconds, sweeps = false, dial = 0, hands = 0 } = props;
  // Without a visible second hand there is nothing to sweep, so both conditions must hold.
  const sweepingHand = useSweepingHand(sweeps && showsSeconds, time);
  // Minutes since the last twelve o'clock, with their fraction. At 15:30 this is 930 % 720 = 210,
  // which puts the hour hand at 105 degrees and the minute hand at 180.
  const minutes = (time.timeOfDay / 60_000) % 720;
  const color = handColors[hands];
  return (
    <div className={styles.room} style={{ color }}>
      <div className={styles.face}>
        <Dial dial={dial} />
        <svg
          aria-hidden
          viewBox="-100 -100 200 200"
          className={`${styles.hands} ${hands === 0 ? styles.plainHands : ''}`}
        >
          <line y1={12} y2={-46} strokeWidth={5.5} transform={`rotate(${minutes / 2})`} />
          <line y1={12} y2={-66} strokeWidth={3.5} transform={`rotate(${(minutes % 60) * 6})`} />
        </svg>
        <svg
          ref={sweepingHand}
          aria-hidden
          viewBox="-100 -100 200 200"
          style={{ transform: `rotate(${time.second * 6}deg)` }}
        >
          {showsSeconds && <line y1={12} y2={-78} strokeWidth={1.2} />}
          <circle r={4.5} fill="currentcolor" />
        </svg>
      </div>
    </div>
  );
}

const branches = [...'子丑寅卯辰巳午未申酉戌亥'];
/**
 * One row for each dial style, starting at twelve o'clock. Empty texts keep the later numerals at
 * their hours and draw nothing.
 */
const numerals: readonly (readonly string[])[] = [
  ['12', '', '', '3', '', '', '6', '', '', '9', '', ''],
  ['XII', 'I', 'II', 'III', 'IV', 'V', 'VI', 'VII', 'VIII', 'IX', 'X', 'XI'],
  branches,
  branches,
];
const compass = 3;

/**
 * These paths are built once, as the module loads. That works above the helpers because function
 * declarations are hoisted.
 */
const hourMarks = marks(12, 83, 95);
/**
 * Every fifth place is left out, since an hour mark stands there.
 */
const minuteMarks = marks(60, 90, 95, place => place % 5 !== 0);
const compassMarks = marks(24, 48, 52);

/** The part of a clock that stands still behind the hands. */
const Dial = memo(({ dial }: { readonly dial: number }) => (
  <svg aria-hidden viewBox="-100 -100 200 200" className={styles.dial}>
    <circle r={100} className={styles.ground} />
    <path d={minuteMarks} className={styles.minuteMarks} />
    <path d={hourMarks} className={styles.hourMarks} />
    {dial === compass && (
      <>
        <circle r={50} className={styles.ring} />
        <path d={compassMarks} className={styles.compassMarks} />
      </>
    )}
    {numerals[dial]?.map((numeral, hour) => {
      const [x, y] = pointAt(hour / 12, 69);
      return (
        numeral && (
          <text key={numeral} x={x} y={y} fontSize={dial === compass ? 14 : 17}>
            {numeral}
          </text>
        )
      );
    })}
  </svg>
));

/**
 * Joins short lines into one path. A point turns into text as "x,y", so place 3 of 12 from 83 to
 * 95 gives M83,0L95,0.
 */
function marks(count: number, from: number, to: number, isShown = (_place: number) => true): string {
  return Array.from({ length: count }, (_, place) => place)
    .filter(isShown)
    .map(place => `M${pointAt(place / count, from)}L${pointAt(place / count, to)}`)
    .join('');
}

/** A point on a circle; `turn` goes clockwise from twelve o'clock, from 0 to 1. */
function pointAt(turn: number, radius: number): readonly [x: number, y: number] {
  const angle = turn * 2 * Math.PI;
  return [round(Math.sin(angle) * radius), round(-Math.cos(angle) * radius)];
}

function round(value: number): number {
  return Math.round(value * 100) / 100;
}
