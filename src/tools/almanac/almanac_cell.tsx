/*
 * Shows a label with its value as a dt and dd pair, which belongs inside a dl.
 */
import styles from './almanac_look.module.css';

interface AlmanacCellProps {
  readonly label: string;
  readonly value: string;
}

export function AlmanacCell({ label, value }: AlmanacCellProps) {
  return (
    <div className={styles.cell}>
      <dt>{label}</dt>
      <dd>{value}</dd>
    </div>
  );
}
