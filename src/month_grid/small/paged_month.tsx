import ChevronLeftRounded from '@mui/icons-material/ChevronLeftRounded';
import ChevronRightRounded from '@mui/icons-material/ChevronRightRounded';
import Button from '@mui/material/Button';
import { type CSSProperties, type KeyboardEvent, type ReactNode, useLayoutEffect, useRef } from 'react';
import type { DateTime } from '../../base/time/date_time.ts';
import { monthText } from '../../calendar_core/days/date_texts.ts';
import { weekdayHeaderLabels } from '../../calendar_core/days/weeks.ts';
import { Pager } from '../../ui_common/pager/pager.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { dayAfterKey } from '../day_keys.ts';
import { firstOfMonthSince1900, monthCount, monthGeometry, monthIndexSince1900 } from '../month_geometry.ts';
import styles from './paged_month.module.css';

interface PagedMonthProps {
  /** Of the month that is shown, since January 1900. */
  readonly index: number;
  readonly onIndexChange: (index: number) => void;
  readonly selected: DateTime;
  /** Also of another month, which then has to be shown. */
  readonly onSelect: (day: DateTime) => void;
  readonly today: DateTime;
  readonly weekStart: number;
  /** A length of CSS. */
  readonly rowHeight: string;
  /** What a screen reader says of a day. */
  readonly nameOf: (day: DateTime) => string;
  /** What fills the button of a day; without anything its place stays empty. */
  readonly drawDay: (day: DateTime, isInMonth: boolean) => ReactNode;
}

/** A month to be turned, whose days look as its owner draws them. It is as high as its weeks. */
export function PagedMonth(props: PagedMonthProps) {
  const { index, onIndexChange, selected, onSelect, today, weekStart } = props;
  const months = useRef<HTMLDivElement>(null);
  const hasMovedByKey = useRef(false);

  /** Between two months it has a height between theirs. */
  function fitHeight(): void {
    const pager = months.current?.firstElementChild;
    const place = pager?.clientWidth ? pager.scrollLeft / pager.clientWidth : index;
    const first = Math.floor(place);
    const rows = (at: number) => monthGeometry(firstOfMonthSince1900(at), weekStart).rowCount;
    const height = rows(first) + (rows(first + 1) - rows(first)) * (place - first);
    months.current?.style.setProperty('--rows', String(height));
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: other changes of the month are scrolled to.
  useLayoutEffect(fitHeight, [weekStart]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the focus follows the keys to another day.
  useLayoutEffect(() => {
    if (!hasMovedByKey.current) return;
    hasMovedByKey.current = false;
    months.current
      ?.querySelector<HTMLElement>('div:not([inert]) > * > [tabindex="0"]')
      ?.focus({ preventScroll: true });
  }, [selected.epochDay]);

  function pressKey(event: KeyboardEvent): void {
    const day = dayAfterKey(selected, event, weekStart);
    if (!day) return;
    event.preventDefault();
    hasMovedByKey.current = true;
    onSelect(day);
  }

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
      <div ref={months} className={styles.months} onScrollCapture={fitHeight} onKeyDown={pressKey}>
        <Pager
          index={index}
          count={monthCount}
          onIndexChange={onIndexChange}
          page={shown => <DaysOfMonth {...props} index={shown} />}
        />
      </div>
    </div>
  );
}

function DaysOfMonth(props: PagedMonthProps) {
  const { index, selected, onSelect, today, weekStart, nameOf, drawDay } = props;
  const month = firstOfMonthSince1900(index);
  const { firstDay, rowCount } = monthGeometry(month, weekStart);
  const tabStop = monthIndexSince1900(selected) === index ? selected : month;
  return (
    // biome-ignore lint/a11y/useSemanticElements: these are no fields of a form.
    <div role="group" aria-label={monthText(month)} className={styles.days}>
      {Array.from({ length: rowCount * 7 }, (_, place) => {
        const day = firstDay.addDays(place);
        const face = drawDay(day, day.month === month.month);
        if (!face) return <span key={day.epochDay} />;
        return (
          <button
            key={day.epochDay}
            type="button"
            tabIndex={day.isSameDay(tabStop) ? 0 : -1}
            aria-label={nameOf(day)}
            aria-pressed={day.isSameDay(selected)}
            aria-current={day.isSameDay(today) ? 'date' : undefined}
            onClick={() => onSelect(day)}
          >
            {face}
          </button>
        );
      })}
    </div>
  );
}
