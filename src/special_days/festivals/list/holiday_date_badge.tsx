import EventRepeatRounded from '@mui/icons-material/EventRepeatRounded';
import type { HolidayItem } from '../../../calendar_core/festivals/holiday_item.ts';
import styles from './holiday_date_badge.module.css';

interface HolidayDateBadgeProps {
  readonly holiday: HolidayItem;
  readonly isEnabled: boolean;
}

/** The month and day of a festival, solar or lunar, if it has the same each year. */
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
