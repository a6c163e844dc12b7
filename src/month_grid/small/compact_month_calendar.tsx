import ChevronLeftRounded from '@mui/icons-material/ChevronLeftRounded';
import ChevronRightRounded from '@mui/icons-material/ChevronRightRounded';
import { type CSSProperties, type KeyboardEvent, useContext, useLayoutEffect, useRef } from 'react';
import type { DateTime } from '../../base/time/date_time.ts';
import { Pager } from '../../ui_common/pager/pager.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { monthCount } from '../month_geometry.ts';
import { CompactMonth, type CompactMonthLook } from './compact_month.tsx';
import styles from './compact_month_calendar.module.css';
import { CompactMonthCalendarState } from './compact_month_calendar.ts';

interface CompactMonthCalendarProps extends CompactMonthLook {
  /** Any day of the month that is to be shown. */
  readonly displayMonth: DateTime;
  readonly showTitle?: boolean;
  readonly showNavigation?: boolean;
  /** The height of a row, in pixels. Fingers get more. */
  readonly cellSize?: number;
  /**
   * The days that are marked at first; the month of the first one is shown. Others take the place of what was chosen
   * since.
   */
  readonly initialSelection?: readonly DateTime[];
  readonly onSelectionChange?: (days: readonly DateTime[]) => void;
}

/** A month in little room: to find a day beside a calendar, as a tile of a year, or with days tinted by what they hold. */
export function CompactMonthCalendar(props: CompactMonthCalendarProps) {
  const { displayMonth, initialSelection, onSelectionChange, cellSize, ...look } = props;
  const {
    showTitle = false,
    showNavigation = false,
    interactive = false,
    choosesDay = false,
    fillsHeight,
  } = look;
  const services = useContext(ServicesContext);
  const input = { services, displayMonth, initialSelection, onSelectionChange, choosesDay };
  const calendar = useViewState(CompactMonthCalendarState, input);
  const { month, monthIndex, focusedDay } = calendar;
  const box = useRef<HTMLDivElement>(null);

  // The day may stand on another page now.
  useLayoutEffect(() => {
    if (focusedDay)
      box.current?.querySelector<HTMLElement>('td [tabindex="0"]')?.focus({ preventScroll: true });
  }, [focusedDay]);

  function pressKey(event: KeyboardEvent): void {
    if (calendar.pressKey(event)) event.preventDefault();
  }

  const page = (index: number) => <CompactMonth calendar={calendar} index={index} look={look} />;
  const className = [
    styles.calendar,
    interactive && styles.interactive,
    !calendar.hasRoundDays && styles.square,
    fillsHeight && styles.filling,
  ];
  return (
    <div
      ref={box}
      className={className.filter(Boolean).join(' ')}
      style={cellSize === undefined ? undefined : ({ '--cell-size': `${cellSize}px` } as CSSProperties)}
    >
      {showTitle && (
        <div className={styles.header}>
          <h2 className={styles.title}>
            {month.year}年{month.month}月
          </h2>
          {showNavigation && (
            <>
              <CvAppBarActionButton
                icon={<ChevronLeftRounded />}
                tooltip="上个月"
                iconSize={16}
                onClick={monthIndex > 0 ? () => calendar.turn(-1) : undefined}
              />
              <CvAppBarActionButton
                icon={<ChevronRightRounded />}
                tooltip="下个月"
                iconSize={16}
                onClick={monthIndex < monthCount - 1 ? () => calendar.turn(1) : undefined}
              />
            </>
          )}
        </div>
      )}
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the keys are those of the days in it. */}
      <div onKeyDown={interactive ? pressKey : undefined}>
        {/* Where a day is always chosen, its month is shown and no other. */}
        {(interactive || showNavigation) && !choosesDay ? (
          <Pager
            index={monthIndex}
            count={monthCount}
            onIndexChange={index => calendar.showMonth(index)}
            page={page}
          />
        ) : (
          page(monthIndex)
        )}
      </div>
    </div>
  );
}
