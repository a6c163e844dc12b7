import EventRepeatRounded from '@mui/icons-material/EventRepeatRounded';
import type { HolidayItem } from '../../../calendar_core/festivals/holiday_item.ts';
import styles from './holiday_date_badge.module.css';

interface HolidayDateBadgeProps {
  readonly holiday: HolidayItem;
  readonly isEnabled: boolean;
}

/** The month and day that a festival has each year, solar or lunar, if it has any. */
export function HolidayDateBadge({ holiday, isEnabled }: HolidayDateBadgeProps) {
  const { type, month, day } = holiday;
  return (
    <span className={isEnabled ? styles.badge : `${styles.badge} ${styles.off}`} aria-hidden>
      {type === 'variation' ? (
        <EventRepeatRounded />
      ) : (
        <>
          <span>{month}月</span>
          <strong>{day}</strong>
        </>
      )}
    </span>
  );
}
