import ChevronLeftRounded from '@mui/icons-material/ChevronLeftRounded';
import ChevronRightRounded from '@mui/icons-material/ChevronRightRounded';
import Button from '@mui/material/Button';
import { type CSSProperties, useLayoutEffect, useRef } from 'react';
import { monthText } from '../../calendar_core/days/date_texts.ts';
import { weekdayHeaderLabels } from '../../calendar_core/days/weeks.ts';
import { Pager } from '../../ui_common/pager/pager.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { firstOfMonthSince1900, monthCount, monthGeometry } from '../month_geometry.ts';
import { DaysOfMonth, type DaysOfMonthProps, useDayKeys } from './days_of_month.tsx';
import styles from './paged_month.module.css';

interface PagedMonthProps extends Omit<DaysOfMonthProps, 'weekCount'> {
  readonly onIndexChange: (index: number) => void;
  /** The height of a week, as a length of CSS. */
  readonly rowHeight: string;
}

/** A month to be turned, whose days look as its owner draws them. It is as high as its weeks. */
export function PagedMonth(props: PagedMonthProps) {
  const { index, onIndexChange, onSelect, today, weekStart } = props;
  const months = useRef<HTMLDivElement>(null);
  const pressKey = useDayKeys(months, props);

  /** Makes the view as high as its month. Between two months it has a height between theirs. */
  function fitHeight(place = index): void {
    const first = Math.floor(place);
    const rows = (at: number) => monthGeometry(firstOfMonthSince1900(at), weekStart).rowCount;
    const height = rows(first) + (rows(first + 1) - rows(first)) * (place - first);
    months.current?.style.setProperty('--rows', String(height));
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: other changes of the month are scrolled to.
  useLayoutEffect(() => fitHeight(), [weekStart]);

  return (
    <div style={{ '--row-height': props.rowHeight } as CSSProperties}>
      <div className={styles.header}>
        <h2 aria-live="polite">{monthText(firstOfMonthSince1900(index))}</h2>
        <div className={styles.controls}>
          <CvAppBarActionButton
            icon={<ChevronLeftRounded />}
            tooltip="上个月"
            size={44}
            onClick={index > 0 ? () => onIndexChange(index - 1) : undefined}
          />
          <Button onClick={() => onSelect(today)}>今天</Button>
          <CvAppBarActionButton
            icon={<ChevronRightRounded />}
            tooltip="下个月"
            size={44}
            onClick={index < monthCount - 1 ? () => onIndexChange(index + 1) : undefined}
          />
        </div>
      </div>
      <div className={styles.weekdays} aria-hidden="true">
        {weekdayHeaderLabels(weekStart).map(label => (
          <span key={label}>{label}</span>
        ))}
      </div>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the keys are those of the days in it. */}
      <div ref={months} className={styles.months} onKeyDown={pressKey}>
        <Pager
          index={index}
          count={monthCount}
          onIndexChange={onIndexChange}
          onMove={fitHeight}
          page={shown => <DaysOfMonth {...props} index={shown} />}
        />
      </div>
    </div>
  );
}
