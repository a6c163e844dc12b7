import type { ReactNode } from 'react';
import styles from './title_control_row.module.css';

interface TitleControlRowProps {
  readonly title: ReactNode;
  /** Usually a switcher, which takes the rest of the line. */
  readonly control: ReactNode;
  /** The title keeps so much even where the control wants more. */
  readonly minTitleWidth: number;
  readonly centerControl?: boolean;
  /** Gives the title this width whatever it says, for example that of a pane below. */
  readonly fixedTitleWidth?: number;
}

/** The title of a page and a switcher beside it. */
export function TitleControlRow(props: TitleControlRowProps) {
  const { title, control, minTitleWidth, centerControl = false, fixedTitleWidth } = props;
  const titleStyle =
    fixedTitleWidth === undefined
      ? { maxWidth: `clamp(${minTitleWidth}px, 100% - 88px, 200px)` }
      : { width: `min(${fixedTitleWidth}px, 100% - 4px)` };
  return (
    <div className={styles.row}>
      <div className={styles.title} style={titleStyle}>
        {title}
      </div>
      <div className={`${styles.control} ${centerControl ? styles.centered : ''}`}>{control}</div>
    </div>
  );
}
