import AddRounded from '@mui/icons-material/AddRounded';
import Button from '@mui/material/Button';
import { parseClockMinutes } from '../../base/time/clock_time.ts';
import styles from './period_gap_row.module.css';

interface PeriodGapRowProps {
  /** The end of the period before the break. */
  readonly end: string;
  /** The start of the period after it. */
  readonly start: string;
  /** Puts a period into the break. */
  readonly onInsert?: (() => void) | undefined | false;
}

/** The break between two periods. */
export function PeriodGapRow({ end, start, onInsert }: PeriodGapRowProps) {
  const [from, to] = [parseClockMinutes(end), parseClockMinutes(start)];
  const minutes = from === null || to === null ? 0 : to - from;
  return (
    <div className={styles.gap}>
      {minutes > 0 && <span>{gapText(minutes)}</span>}
      {onInsert && (
        <Button size="small" startIcon={<AddRounded />} onClick={onInsert}>
          插入节次
        </Button>
      )}
    </div>
  );
}

function gapText(minutes: number): string {
  if (minutes < 60) return `课间 ${minutes} 分钟`;
  const rest = minutes % 60;
  return `间隔 ${Math.floor(minutes / 60)} 小时${rest > 0 ? ` ${rest} 分钟` : ''}`;
}
