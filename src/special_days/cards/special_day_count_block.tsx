import styles from './special_day_count_block.module.css';

interface SpecialDayCountBlockProps {
  readonly days: number;
  readonly label?: string | undefined;
  readonly passed: boolean;
}

/** How many days there are until a day, or since then. */
export function SpecialDayCountBlock({ days, label, passed }: SpecialDayCountBlockProps) {
  const chip = label ?? (passed && days !== 0 ? '已经' : '');
  return (
    <span className={styles.block}>
      {chip && <span className={styles.chip}>{chip}</span>}
      {days === 0 ? (
        <strong className={styles.today}>今天</strong>
      ) : (
        <span className={styles.count}>
          {/* A long number gets smaller figures in place of more room. */}
          <strong style={{ fontSize: Math.min(24, 96 / String(days).length) }}>{days}</strong> 天
        </span>
      )}
    </span>
  );
}
