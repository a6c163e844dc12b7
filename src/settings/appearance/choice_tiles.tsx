import CheckRounded from '@mui/icons-material/CheckRounded';
import { type CSSProperties, type ReactNode, useId } from 'react';
import { type Color, contrastOn, cssColor } from '../../ui_common/look/color.ts';
import styles from './choice_tiles.module.css';

interface ChoiceTile<Key extends string> {
  readonly key: Key;
  /** The colour of the tile's frame and mark while it is chosen, in place of the accent colour. */
  readonly color?: Color;
  readonly content: ReactNode;
}

interface ChoiceTilesProps<Key extends string> {
  readonly label: string;
  /** The key of the chosen tile. Without an equal key none is marked. */
  readonly value: Key | null;
  readonly tiles: readonly ChoiceTile<Key>[];
  readonly className?: string | undefined;
  readonly onChange: (key: Key) => void;
}

/** Lets the user choose one of several things that are told by how they look. */
export function ChoiceTiles<Key extends string>(props: ChoiceTilesProps<Key>) {
  const { label, value, tiles, className = '', onChange } = props;
  const group = useId();
  return (
    <div role="radiogroup" aria-label={label} className={`${styles.tiles} ${className}`}>
      {tiles.map(({ key, color, content }) => (
        <label key={key} className={styles.tile} style={color === undefined ? {} : chosenLook(color)}>
          <input type="radio" name={group} checked={key === value} onChange={() => onChange(key)} />
          {content}
        </label>
      ))}
    </div>
  );
}

/** The mark in the corner of the chosen tile. */
export function ChosenMark() {
  return <CheckRounded className={styles.mark} />;
}

function chosenLook(color: Color): CSSProperties {
  return { '--chosen': cssColor(color), '--on-chosen': cssColor(contrastOn(color)) } as CSSProperties;
}
