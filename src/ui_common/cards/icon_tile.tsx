/*
 * Draws a square tile of the given size around an icon and hands the colour to the stylesheet as a
 * custom property.
 */
import type { SvgIconComponent } from '@mui/icons-material';
import type { CSSProperties } from 'react';
import styles from './icon_tile.module.css';

interface IconTileProps {
  readonly icon: SvgIconComponent;
  readonly color: string | undefined;
  readonly size: number;
  readonly iconSize: number;
}

/** An icon on a tile that is tinted with its colour. */
export function IconTile({ icon: Icon, color, size, iconSize }: IconTileProps) {
  // The cast is needed because CSSProperties has no key for --icon.
  const look = { '--icon': color, width: size, height: size } as CSSProperties;
  return (
    <span className={styles.tile} style={look}>
      <Icon style={{ fontSize: iconSize }} />
    </span>
  );
}
