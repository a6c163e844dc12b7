import type { CSSProperties } from 'react';
import { useTextMeasure } from '../../../ui_common/text_measure/use_text_measure.tsx';
import styles from './fitting_figure.module.css';

interface FittingFigureProps {
  readonly value: string;
  /** Stands behind the value in smaller letters. */
  readonly unit?: string;
}

/** A figure in one line, in smaller letters where the box around it is too narrow. */
export function FittingFigure({ value, unit = '' }: FittingFigureProps) {
  const text = useTextMeasure();
  const width = text.width(value, 100, 700) + unitScale * text.width(unit, 100, 700);
  return (
    <span className={styles.box}>
      <span className={styles.figure} style={{ '--ems': width / 100 / text.textScale } as CSSProperties}>
        {value}
        {unit !== '' && <small>{unit}</small>}
      </span>
    </span>
  );
}

/** Size of the unit's letters, as in the style sheet. */
const unitScale = 0.6;
