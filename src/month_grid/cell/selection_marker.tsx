import { useLayoutEffect, useRef } from 'react';
import type { DayCell } from './day_cell.ts';
import { DayFace } from './day_face.tsx';
import styles from './month_day_cell.module.css';

interface SelectionMarkerProps {
  readonly cell: DayCell;
  readonly isCompact: boolean;
  /** The place of the marker on the page, in pixels. */
  readonly left: number;
  readonly top: number;
  readonly glides: boolean;
  /** How far the marker goes beyond its place before it rests there. */
  readonly swingX: number;
  readonly swingY: number;
}

/** The marker that lies over the selected day and glides to the next one. */
export function SelectionMarker({ cell, isCompact, left, top, glides, ...swing }: SelectionMarkerProps) {
  const { swingX, swingY } = swing;
  const marker = useRef<HTMLDivElement>(null);

  // The swing is no part of the way itself, and stays short also when the marker is sent on before it has arrived.
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new place is swung to.
  useLayoutEffect(() => {
    if (!glides || matchMedia('(prefers-reduced-motion: reduce)').matches) return;
    const rest = { translate: '0px 0px' };
    const beyond = { translate: `${swingX}px ${swingY}px`, offset: 0.6, easing: 'ease-in-out' };
    marker.current?.animate([{ ...rest, easing: 'cubic-bezier(0.77, 0, 0.175, 1)' }, beyond, rest], 420);
  }, [left, top]);

  const names = [
    isCompact ? styles.compact : styles.wide,
    styles.marker,
    glides ? styles.gliding : '',
    cell.marks.ticketSale ? styles.withTicket : '',
  ];
  return (
    <div
      ref={marker}
      aria-hidden
      className={names.join(' ')}
      style={{ transform: `translate(${Math.round(left)}px, ${Math.round(top)}px)` }}
    >
      <DayFace cell={cell} isOnMarker />
    </div>
  );
}
