import type { CSSProperties, ReactNode } from 'react';
import styles from './segment_track.module.css';
import { markPlace, sumOf, trackPadding } from './segment_widths.ts';

interface SegmentTrackProps {
  readonly role: 'radiogroup' | 'tablist' | 'group';
  /** The name of the whole control, which is read out. */
  readonly label: string;
  /** The widths of the segments, in pixels. */
  readonly widths: readonly number[];
  /** The segment under which the mark lies, or a place between two. Null for none. */
  readonly marked: number | null;
  readonly className?: string | undefined;
  readonly style?: CSSProperties | undefined;
  /** The segments. */
  readonly children: ReactNode;
}

/** The rounded track with its segments, and the mark that slides under the chosen one. */
export function SegmentTrack({
  role,
  label,
  widths,
  marked,
  className = '',
  style,
  children,
}: SegmentTrackProps) {
  return (
    // biome-ignore lint/a11y/useAriaPropsSupportedByRole: all three roles have a name.
    <div
      role={role}
      aria-label={label}
      className={`${styles.track} ${className}`}
      style={{
        width: sumOf(widths) + 2 * trackPadding,
        // Shares, so that segments and mark stay together while the width changes.
        gridTemplateColumns: widths.map(width => `minmax(0, ${width}fr)`).join(' '),
        ...style,
      }}
    >
      <span className={styles.ground} />
      {marked !== null && <span className={styles.mark} style={markStyle(widths, marked)} />}
      {children}
    </div>
  );
}

function markStyle(widths: readonly number[], position: number): CSSProperties {
  const { start, width } = markPlace(widths, position);
  return {
    insetInlineStart: `${start * 100}%`,
    width: `${width * 100}%`,
    // Between two segments the mark follows a finger, and must not lag behind.
    transitionDuration: Number.isInteger(position) ? undefined : '0s',
  };
}
