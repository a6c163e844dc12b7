import { useCallback, useContext, useState } from 'react';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { firstDayOfWeek } from '../../calendar_core/days/weeks.ts';
import type { DaySelection } from '../../month_grid/grid/day_selection.ts';
import type { MonthPageActions } from '../../month_grid/grid/month_page_options.ts';
import { Pager } from '../../ui_common/pager/pager.tsx';
import { ServicesContext, useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import type { CalendarViewControl } from '../page/calendar_view.ts';
import { WeekDays } from './week_days.tsx';
import { weekDaysLayout } from './week_days_layout.ts';
import styles from './week_strip.module.css';

interface WeekStripProps {
  readonly selection: DaySelection;
  /** The day whose week is shown, if not the chosen one. */
  readonly place?: DaySelection;
  /** How many days are in sight below, from the chosen one on. */
  readonly dayCount: number;
  readonly control: Pick<CalendarViewControl, 'showDate'>;
  /** Opens the list of a day for the keyboard, which does not reach the items below. */
  readonly onDayEntered?: MonthPageActions['onDayPressed'];
}

/** How many weeks can be swiped to each side. Beyond them the strip begins anew around another week. */
const weeksAround = 2_000;

/** The week of a day. A swipe leads to other weeks. */
export function WeekStrip(props: WeekStripProps) {
  const { selection, place = selection, dayCount, control, onDayEntered } = props;
  const services = useContext(ServicesContext);
  const settings = useService(appSettingsKey);
  const weekStart = useNotifier(settings.calendarDisplayRevision, () => settings.weekStart);
  const [width, setWidth] = useState(0);
  const day = useNotifier(place, () => place.day) ?? DateTime.ofEpochDay(0);
  const firstDay = firstDayOfWeek(day, weekStart).epochDay;
  /** First day of the week in the middle of the strip. Weeks that begin with another weekday need a new strip. */
  const [middle, setMiddle] = useState(firstDay);
  const index = (firstDay - middle) / 7 + weeksAround;
  if (!Number.isInteger(index) || index < 1 || index >= 2 * weeksAround) setMiddle(firstDay);

  const measure = useCallback((element: HTMLElement | null) => {
    if (!element) return;
    const observer = new ResizeObserver(() => setWidth(element.clientWidth));
    observer.observe(element);
    return () => observer.disconnect();
  }, []);

  function showDay(date: DateTime): void {
    selection.day = date;
    control.showDate(date);
  }

  const columnWidth = Math.floor(width / 7);
  return (
    <div
      ref={measure}
      className={styles.strip}
      style={{ height: weekDaysLayout(columnWidth || 50, services).height }}
    >
      {width > 0 && (
        <Pager
          key={middle}
          index={index}
          count={2 * weeksAround}
          onIndexChange={next => showDay(day.addDays(7 * (next - index)))}
          page={shown => (
            <div className={styles.week}>
              <WeekDays
                first={middle + (shown - weeksAround) * 7}
                columnWidth={columnWidth}
                selection={selection}
                tabStop={shown === index ? day.epochDay : undefined}
                markedCount={dayCount}
                onDayPressed={showDay}
                onDayEntered={onDayEntered}
              />
            </div>
          )}
        />
      )}
    </div>
  );
}
