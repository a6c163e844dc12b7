import type { ReactNode } from 'react';
import type { DateTime } from '../../base/time/date_time.ts';
import type { Color } from '../../ui_common/look/color.ts';
import { useAccentStyle } from './accent_style.tsx';
import { SpecialDayCountBlock } from './special_day_count_block.tsx';
import { SpecialDayDateBadge } from './special_day_date_badge.tsx';
import styles from './special_day_list_card.module.css';

export interface SpecialDayListCardProps {
  readonly date: DateTime;
  readonly title: string;
  /** One or several lines, parted by line breaks. */
  readonly subtitle?: string;
  readonly subtitleMaxLines?: number;
  readonly accentColor: Color;
  /** How many days there are until the day, or since then. */
  readonly days: number;
  /** The text before the number. If missing, 已经 for days that have passed. */
  readonly label?: string | undefined;
  readonly passed?: boolean;
  /** What stands before the title, such as a star. */
  readonly leading?: ReactNode;
  /** Two texts that together take the place of month and day. */
  readonly badgeTopText?: string | undefined;
  readonly badgeMainText?: string | undefined;
  /** Whether the day is open beside the list. */
  readonly isOpen?: boolean;
  readonly onClick: () => void;
}

/** A row of any list of special days: when the day is, what it is, and how many days there are between. */
export function SpecialDayListCard(props: SpecialDayListCardProps) {
  const { date, title, subtitle = '', subtitleMaxLines = 1, accentColor, leading, onClick } = props;
  const { days, label, passed = false, badgeTopText, badgeMainText, isOpen = false } = props;
  return (
    <button
      type="button"
      className={isOpen ? `${styles.card} ${styles.open}` : styles.card}
      style={useAccentStyle(accentColor)}
      aria-current={isOpen || undefined}
      onClick={onClick}
    >
      <SpecialDayDateBadge date={date} topText={badgeTopText} mainText={badgeMainText} />
      <span className={styles.texts}>
        <span className={styles.title}>
          {leading}
          {title}
        </span>
        {subtitle && (
          <span className={styles.subtitle} style={{ WebkitLineClamp: subtitleMaxLines }}>
            {subtitle}
          </span>
        )}
      </span>
      <SpecialDayCountBlock days={days} label={label} passed={passed} />
    </button>
  );
}
