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
  /** Of several lines, parted by line breaks. */
  readonly subtitle?: string;
  readonly subtitleMaxLines?: number;
  readonly accentColor: Color;
  /** Until the day, or since then. */
  readonly days: number;
  /** Before the number. If not said, 已经 for days that have passed. */
  readonly label?: string | undefined;
  readonly passed?: boolean;
  /** Before the title, such as a star. */
  readonly leading?: ReactNode;
  /** Both together take the place of month and day. */
  readonly badgeTopText?: string | undefined;
  readonly badgeMainText?: string | undefined;
  /** It is open beside the list. */
  readonly isOpen?: boolean;
  readonly onClick: () => void;
}

/** One row of every list of special days: when, what, and how many days there are between. */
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
