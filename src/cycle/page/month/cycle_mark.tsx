import LocalFloristOutlined from '@mui/icons-material/LocalFloristOutlined';
import type { ReactNode } from 'react';
import type { CycleDayMark } from '../../rules/cycle_day.ts';
import styles from './cycle_mark.module.css';

interface CycleMarkProps {
  readonly mark: CycleDayMark;
  /** The number of a day. */
  readonly children?: ReactNode;
}

/** The ground on which a day stands, by its mark. */
export function CycleMark({ mark, children }: CycleMarkProps) {
  return <span className={`${styles.disc} ${styles[mark]}`}>{children}</span>;
}

/** The flower on the day of ovulation. */
export function OvulationFlower() {
  return <LocalFloristOutlined className={styles.flower} />;
}
