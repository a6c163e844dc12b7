/*
 * Draws the section 追踪分布: a header with buttons for paging and folding, and below it small months
 * whose days with records are tinted. Which months are in sight and whether they are unfolded is
 * kept by DistributionCalendarState; the presses here only call its turn and toggle, and the
 * markup reads the outcome back from it. The tinted days come straight from the records, as one
 * map that all the months share, so paging does not rebuild it.
 */
import CalendarViewMonthRounded from '@mui/icons-material/CalendarViewMonthRounded';
import ChevronLeftRounded from '@mui/icons-material/ChevronLeftRounded';
import ChevronRightRounded from '@mui/icons-material/ChevronRightRounded';
import KeyboardArrowDownRounded from '@mui/icons-material/KeyboardArrowDownRounded';
import KeyboardArrowUpRounded from '@mui/icons-material/KeyboardArrowUpRounded';
import Collapse from '@mui/material/Collapse';
import { useId, useMemo } from 'react';
import type { Services } from '../../../app_state/services.ts';
import { CompactMonthCalendar } from '../../../month_grid/small/compact_month_calendar.tsx';
import { usePalette } from '../../../ui_common/look/app_theme_provider.tsx';
import { mixTowardWhite } from '../../../ui_common/look/color.ts';
import { CvAppBarActionButton } from '../../../ui_common/rows/cv_app_bar_action_button.tsx';
import { useViewState } from '../../../ui_common/state/use_view_state.tsx';
import type { TrackerRecord } from '../../data/tracker_record.ts';
import { trackerColor } from '../../look/tracker_color.ts';
import styles from './distribution_calendar.module.css';
import { DistributionCalendarState } from './distribution_calendar.ts';
import { SectionHeader } from './section_header.tsx';

interface DistributionCalendarProps {
  readonly services: Services;
  /**
   * Must be sorted with the newest first, since the state takes the first one for the newest
   * month. A change needs a new array: the map of days is rebuilt only for another one.
   */
  readonly records: readonly TrackerRecord[];
  readonly color: number;
}

export function DistributionCalendar({ services, records, color }: DistributionCalendarProps) {
  const calendar = useViewState(DistributionCalendarState, { services, records });
  const { brightness } = usePalette();
  const ownColor = trackerColor(color);
  // On a dark page nobody would see a tint of a dark colour.
  const heatColor = brightness === 'dark' ? mixTowardWhite(ownColor, 0.5) : ownColor;
  // Links the folding button to the part that it opens, through aria-controls.
  const id = useId();
  // A day with several records is tinted as one with a single one.
  const days = useMemo(() => new Map(records.map(({ epochDay }) => [epochDay, 1])), [records]);
  // At either end the paging button gets no handler. With records from February 2025 to April 2026
  // the section starts at 2025年11月-2026年4月, where 更晚 has none; 更早 keeps its handler until
  // 2024年11月-2025年4月 is reached. Without records neither has one.
  const { isExpanded, rangeLabel, canGoBack, canGoForward } = calendar;
  // While folded, the paging buttons and the range are left out, and unmountOnExit removes the
  // month grids once the animation has ended.
  return (
    <div className={styles.calendar}>
      <div className={styles.header}>
        {/* The button at the end does the same for the keyboard. */}
        {/* biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: see above. */}
        <div className={styles.title} onClick={() => calendar.toggle()}>
          <SectionHeader icon={<CalendarViewMonthRounded />} title="追踪分布" />
        </div>
        {isExpanded && (
          <>
            <CvAppBarActionButton
              icon={<ChevronLeftRounded />}
              tooltip="更早"
              density="dense"
              onClick={canGoBack ? () => calendar.turn(-1) : undefined}
            />
            <span className={styles.range} title={rangeLabel} aria-live="polite">
              {rangeLabel}
            </span>
            <CvAppBarActionButton
              icon={<ChevronRightRounded />}
              tooltip="更晚"
              density="dense"
              onClick={canGoForward ? () => calendar.turn(1) : undefined}
            />
          </>
        )}
        <CvAppBarActionButton
          icon={isExpanded ? <KeyboardArrowUpRounded /> : <KeyboardArrowDownRounded />}
          tooltip={isExpanded ? '收起日历' : '展开日历'}
          density="dense"
          aria-expanded={isExpanded}
          aria-controls={id}
          onClick={() => calendar.toggle()}
        />
      </div>
      <Collapse
        in={isExpanded}
        id={id}
        timeout={220}
        easing="cubic-bezier(0.645, 0.045, 0.355, 1)"
        unmountOnExit
      >
        <div className={styles.months}>
          {calendar.months.map(month => (
            <div key={month.epochDay} className={styles.month}>
              <h3>
                {month.year}年{month.month}月
              </h3>
              <CompactMonthCalendar
                displayMonth={month}
                cellSize={18}
                dayStyle={{ fontSize: '0.5625rem' }}
                heatCounts={days}
                heatColor={heatColor}
              />
            </div>
          ))}
        </div>
      </Collapse>
    </div>
  );
}
