/*
 * Lists upcoming items in one of two layouts. The medium widget puts the list beside a block for
 * today, and the other sizes put it below a head with the date and a button for a new event. Both
 * layouts use the same `list` element, whose row height and gap come from `rows`, so a size
 * differs only in those numbers, its trailing text and what surrounds the list.
 */
import AddRounded from '@mui/icons-material/AddRounded';
import { DateTime } from '../../../../base/time/date_time.ts';
import { dayText } from '../../../../calendar_core/days/date_texts.ts';
import { Press } from '../parts/press.tsx';
import { TodayBlock } from '../parts/today_block.tsx';
import { useDayInfo } from '../parts/use_calendar.tsx';
import { WidgetRowList } from '../parts/widget_row_list.tsx';
import type { WidgetProps, WidgetSize, WidgetUpcomingItem } from '../widget_content.ts';
import { ItemRow } from './item_row.tsx';
import styles from './upcoming_widget.module.css';

/** The height of a row and the gap below it, in pixels as designed. */
const rows: Readonly<Record<WidgetSize, readonly [number, number]>> = {
  small: [22, 5],
  medium: [24, 2],
  large: [29, 8],
  extraLarge: [29, 8],
};

/** 近期事件 */
export function UpcomingWidget({ content: { today, items }, size }: WidgetProps<'upcoming'>) {
  const [rowHeight, gap] = rows[size];
  const list = (
    <WidgetRowList rowHeight={rowHeight} gap={gap} empty="近期没有安排" page="upcoming">
      {items.map(item => (
        <li key={item.key}>
          <ItemRow item={item} trailing={trailingText(item, size)} />
        </li>
      ))}
    </WidgetRowList>
  );
  // This layout has no `Head`, and so no button that adds an event.
  if (size === 'medium') {
    return (
      <div className={styles.halves}>
        <TodayBlock day={today} fontSize={62} />
        {list}
      </div>
    );
  }
  return (
    <div className={`${styles.list} ${styles[size]}`}>
      <Head today={today} isShort={size === 'small'} />
      {list}
    </div>
  );
}

/**
 * The two smaller sizes leave out the time and keep only the day's label.
 */
function trailingText({ dayLabel, time }: WidgetUpcomingItem, size: WidgetSize): string {
  return size === 'small' || size === 'medium' ? dayLabel : `${dayLabel} ${time}`;
}

/**
 * `isShort` drops the lunar date even where the day has one. The head holds two separate presses:
 * the date leads to the upcoming page, and the plus sign to an event with `isNew` set.
 */
function Head({ today, isShort }: { readonly today: number; readonly isShort: boolean }) {
  const { lunarDate } = useDayInfo()(today);
  const date = dayText(DateTime.ofEpochDay(today));
  return (
    <header className={styles.head}>
      <Press className={styles.date} target={{ type: 'upcoming' }} aria-description="查看近期事件">
        {isShort || !lunarDate ? date : `${date} ${lunarDate.monthDayText}`}
      </Press>
      <Press className={styles.add} target={{ type: 'event', isNew: true }} aria-label="新建日程">
        <AddRounded fontSize="inherit" />
      </Press>
    </header>
  );
}
