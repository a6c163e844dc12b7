import { useEffect } from 'react';
import { ValueNotifier } from '../../base/change/change_notifier.ts';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { toneStyle } from './tone_style.tsx';
import styles from './tracker_item_icon.module.css';

interface TrackerItemIconProps {
  /** The number that the item holds; 0 for none. */
  readonly iconCodePoint: number;
  /** Colour of the item. Without one the icon has the colour of the text around it. */
  readonly color?: number | undefined;
  readonly size: number;
}

type Glyphs = typeof import('./tracker_icons.tsx');

const glyphs = new ValueNotifier<Glyphs | null>(null);

/**
 * Fetches the glyphs by themselves: the calendar shows these icons from the start on, and must not wait for 150 of
 * them.
 */
async function fetchGlyphs(): Promise<void> {
  try {
    glyphs.value = await import('./tracker_icons.tsx');
  } catch (error) {
    console.error('[TrackerItemIcon]', error);
  }
}

export function TrackerItemIcon({ iconCodePoint, color, size }: TrackerItemIconProps) {
  const loaded = useNotifier(glyphs);
  const isMissing = loaded === null;
  useEffect(() => {
    if (isMissing) void fetchGlyphs();
  }, [isMissing]);
  const Glyph = loaded?.iconForCodePoint(iconCodePoint);
  return (
    <span
      aria-hidden="true"
      className={color === undefined ? styles.icon : `${styles.icon} ${styles.toned}`}
      style={{ fontSize: size, ...(color !== undefined && toneStyle(color)) }}
    >
      {Glyph && <Glyph />}
    </span>
  );
}

interface TrackerIconTileProps extends TrackerItemIconProps {
  readonly iconSize?: number;
}

/** The icon on a ground that is tinted with its colour. */
export function TrackerIconTile({ iconCodePoint, color, size, iconSize = size / 2 }: TrackerIconTileProps) {
  return (
    <span
      className={color === undefined ? styles.tile : `${styles.tile} ${styles.toned}`}
      style={{
        width: size,
        height: size,
        borderRadius: size * 0.28,
        ...(color !== undefined && toneStyle(color)),
      }}
    >
      <TrackerItemIcon iconCodePoint={iconCodePoint} size={iconSize} />
    </span>
  );
}
