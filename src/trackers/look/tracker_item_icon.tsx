import { useEffect } from 'react';
import { ValueNotifier } from '../../base/change/change_notifier.ts';
import { cssColor } from '../../ui_common/look/color.ts';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { trackerColor } from './tracker_color.ts';
import styles from './tracker_item_icon.module.css';

interface TrackerItemIconProps {
  /** As the item holds it; 0 for none. */
  readonly iconCodePoint: number;
  /** The item's. Without one the icon has the colour of the text around it. */
  readonly color?: number | undefined;
  readonly size: number;
}

type Glyphs = typeof import('./tracker_icons.tsx');

const glyphs = new ValueNotifier<Glyphs | null>(null);

/** The calendar shows these icons from the start on, and must not wait for 150 glyphs. */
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
      className={styles.icon}
      style={{ fontSize: size, color: color === undefined ? undefined : cssColor(trackerColor(color)) }}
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
      className={styles.tile}
      style={{
        width: size,
        height: size,
        borderRadius: size * 0.28,
        color: color === undefined ? undefined : cssColor(trackerColor(color)),
      }}
    >
      <TrackerItemIcon iconCodePoint={iconCodePoint} size={iconSize} />
    </span>
  );
}
