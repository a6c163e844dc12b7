import ChevronLeftRounded from '@mui/icons-material/ChevronLeftRounded';
import ChevronRightRounded from '@mui/icons-material/ChevronRightRounded';
import { type CSSProperties, useContext } from 'react';
import type { DateTime } from '../../base/time/date_time.ts';
import { usePalette } from '../../ui_common/look/app_theme_provider.tsx';
import type { Color } from '../../ui_common/look/color.ts';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { monthCount } from '../month_geometry.ts';
import { compactDay } from './compact_day.tsx';
import styles from './compact_month_calendar.module.css';
import { CompactMonthCalendarState } from './compact_month_calendar.ts';
import { DayTable, type DayTableLook } from './day_table.tsx';
import { SmallMonth } from './small_month.tsx';

interface CompactMonthCalendarProps {
  /** Any day of the month. */
  readonly displayMonth: DateTime;
  readonly showTitle?: boolean;
  readonly showNavigation?: boolean;
  readonly showAdjacentDays?: boolean;
  readonly showWeekNumbers?: boolean;
  /** The height of a row, in pixels. Fingers get more. */
  readonly cellSize: number;
  readonly weekdayStyle?: CSSProperties;
  readonly dayStyle?: CSSProperties;
  /** Whether days can be chosen. */
  readonly interactive?: boolean;
  /** Marked at first; the month of its first day is shown. Another one takes the place of what was chosen since. */
  readonly initialSelection?: readonly DateTime[];
  readonly onSelectionChanged?: (days: readonly DateTime[]) => void;
  /** How much there is on a day, by its `epochDay`: the more, the stronger its tint. */
  readonly heatCounts?: ReadonlyMap<number, number>;
  readonly heatColor?: Color;
}

/** A month in little room: to find a day beside a calendar, as a tile of a year, or with days tinted by what they hold. */
export function CompactMonthCalendar(props: CompactMonthCalendarProps) {
  const { displayMonth, initialSelection, onSelectionChanged, heatCounts, heatColor } = props;
  const { showTitle, showNavigation, interactive, cellSize, weekdayStyle, dayStyle } = props;
  const services = useContext(ServicesContext);
  const { surface } = usePalette();
  const state = useViewState(CompactMonthCalendarState, {
    services,
    displayMonth,
    initialSelection,
    onSelectionChanged,
  });
  const { month, monthIndex } = state;

  const heat =
    heatCounts && heatColor !== undefined
      ? { counts: heatCounts, color: heatColor, background: surface }
      : null;
  const look: DayTableLook = {
    weekStart: 1,
    showAdjacentDays: props.showAdjacentDays,
    showWeekNumbers: props.showWeekNumbers,
    weekdayStyle,
    dayStyle,
    face: (day, isInMonth) => compactDay(state, day, isInMonth, heat),
    onDayChosen: interactive ? day => state.choose(day) : undefined,
  };
  const className = [
    styles.calendar,
    interactive && styles.interactive,
    !state.hasRoundDays && styles.square,
  ];
  return (
    <div
      className={className.filter(Boolean).join(' ')}
      style={{ '--cell-size': `${cellSize}px` } as CSSProperties}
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
                size={24}
                iconSize={16}
                onClick={monthIndex > 0 ? () => state.turn(-1) : undefined}
              />
              <CvAppBarActionButton
                icon={<ChevronRightRounded />}
                tooltip="下个月"
                size={24}
                iconSize={16}
                onClick={monthIndex < monthCount - 1 ? () => state.turn(1) : undefined}
              />
            </>
          )}
        </div>
      )}
      {interactive || showNavigation ? (
        <SmallMonth
          {...look}
          index={monthIndex}
          onIndexChanged={index => state.showMonth(index)}
          startDay={state.selection[0] ?? state.today}
        />
      ) : (
        <DayTable {...look} month={month} />
      )}
    </div>
  );
}
