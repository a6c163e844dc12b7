import { useCallback, useContext, useState } from 'react';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { firstDayOfWeek } from '../../calendar_core/days/weeks.ts';
import type { DaySelection } from '../../month_grid/grid/day_selection.ts';
import { Pager } from '../../ui_common/pager/pager.tsx';
import { ServicesContext, useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import type { CalendarViewControl } from '../page/calendar_view.ts';
import { WeekDays } from './week_days.tsx';
import { weekDaysLayout } from './week_days_layout.ts';
import styles from './week_strip.module.css';

interface WeekStripProps {
  readonly selection: DaySelection;
  /** So many days from the chosen one on are in sight below. */
  readonly dayCount: number;
  readonly control: Pick<CalendarViewControl, 'showDate'>;
}

/** To each side. Whoever goes further gets a strip around another week. */
const weeksAround = 2_000;

/** The week of the chosen day, to be swiped to other weeks. */
export function WeekStrip({ selection, dayCount, control }: WeekStripProps) {
  const services = useContext(ServicesContext);
  const { weekStart } = useService(appSettingsKey);
  const [width, setWidth] = useState(0);
  const day = useNotifier(selection, () => selection.day) ?? DateTime.ofEpochDay(0);
  const week = firstDayOfWeek(day, weekStart).epochDay / 7;
  const [middle, setMiddle] = useState(week);
  const index = Math.round(week - middle) + weeksAround;
  if (index < 1 || index >= 2 * weeksAround) setMiddle(week);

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
                first={Math.round((middle + shown - weeksAround) * 7)}
                columnWidth={columnWidth}
                selection={selection}
                markedCount={dayCount}
                onDayPressed={showDay}
              />
            </div>
          )}
        />
      )}
    </div>
  );
}
