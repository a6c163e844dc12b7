/*
 * Draws a clock face from the picker state and turns presses on it into points for that state.
 * Pressing and dragging call `dial.point`, which picks the number; letting go calls `dial.goOn`,
 * which moves on to the minutes. The component itself remembers just whether the pointer is down.
 */
import { type CSSProperties, type PointerEvent, useRef } from 'react';
import styles from './time_dial.module.css';
import { ringOf, type TimeDialPickerState } from './time_dial_picker.ts';

const hours = Array.from({ length: 24 }, (_, hour) => hour);
const fiveMinutes = Array.from({ length: 12 }, (_, index) => index * 5);

interface TimeDialProps {
  readonly dial: TimeDialPickerState;
}

/** The dial of a clock, for fingers and mice. Keys and screen readers have the fields above it. */
export function TimeDial({ dial }: TimeDialProps) {
  const isHeld = useRef(false);
  const { part, number } = dial;
  // One turn of the hour dial is 12 hours, though it shows 24: 15 gives 1.25 turns, the direction
  // of 3, and `ringOf` sets the two apart.
  const count = part === 'hour' ? 12 : 60;

  function point(event: PointerEvent<HTMLElement>): void {
    if (!isHeld.current) return;
    const { left, top, width } = event.currentTarget.getBoundingClientRect();
    const radius = width / 2;
    // The middle is 0 and the rim 1: on a dial 200 wide, 150 from the left gives x = 0.5. The half
    // width serves for y too, so the dial has to be square.
    dial.point((event.clientX - left) / radius - 1, (event.clientY - top) / radius - 1);
  }

  const place = (value: number) =>
    ({ '--turn': `${value / count}turn`, '--ring': ringOf(part, value) }) as CSSProperties;
  return (
    <div
      key={part}
      aria-hidden
      className={styles.dial}
      onPointerDown={event => {
        // The field keeps the focus, so that typing goes on there.
        event.preventDefault();
        // With the capture, a drag that leaves the dial still sends its moves and its release
        // here.
        event.currentTarget.setPointerCapture(event.pointerId);
        isHeld.current = true;
        point(event);
      }}
      onPointerMove={point}
      onPointerUp={() => {
        isHeld.current = false;
        dial.goOn();
      }}
      onPointerCancel={() => {
        // Unlike a release, this does not go on to the minutes.
        isHeld.current = false;
      }}
    >
      <div className={styles.hand} style={place(number)} />
      {(part === 'hour' ? hours : fiveMinutes).map(value => (
        <span
          key={value}
          className={value === number ? `${styles.number} ${styles.chosen}` : styles.number}
          style={place(value)}
        >
          {String(value).padStart(2, '0')}
        </span>
      ))}
    </div>
  );
}
