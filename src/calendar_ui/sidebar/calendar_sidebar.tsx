/*
 * Lays out the user's calendars in one of two forms. The column puts a small month above the list
 * and can be resized and collapsed, while the popover holds the list alone. The width, the date
 * and whether the column is collapsed belong to the parent: the column reports changes through
 * callbacks and draws what it is given back. It keeps for itself only whether a drag of the border
 * is going on and whether its content may be drawn yet.
 */
import { useDeferredValue, useState } from 'react';
import type { CalendarView } from '../../app_state/enumerations.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { CalendarAccountsList } from '../../events/calendars/accounts_list/calendar_accounts_list.tsx';
import { CompactMonthCalendar } from '../../month_grid/small/compact_month_calendar.tsx';
import { KeptPanel } from '../../ui_common/split/kept_panel.tsx';
import { WidthSplitter } from '../../ui_common/split/width_splitter.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { AddCalendarButton } from './add_calendar_button.tsx';
import styles from './calendar_sidebar.module.css';
import { shownDays } from './shown_days.ts';

interface ColumnProps {
  readonly collapsed: boolean;
  /**
   * Stays the width of the open column while `collapsed` is true, so that opening it again brings
   * back the same size.
   */
  readonly width: number;
  /**
   * Called with new widths from the border. The parent has to hand them back as `width`, or the
   * column does not move.
   */
  readonly onWidthChange: (width: number) => void;
  /** Called when the user has let go of the border: the moment to store the width. */
  readonly onWidthChosen: () => void;
  /** The view that the page shows, and its date. */
  readonly view: CalendarView;
  readonly date: DateTime;
  /** Called when the user presses a day in the small month. */
  readonly onDateChange: (date: DateTime) => void;
}

/**
 * `form` decides which props are needed: a popover takes neither a width nor a date.
 */
type CalendarSidebarProps = (ColumnProps & { readonly form: 'column' }) | { readonly form: 'popover' };

/** The user's calendars: in a column beside the calendar, under a small month, or alone in a popover or sheet. */
export function CalendarSidebar(props: CalendarSidebarProps) {
  if (props.form === 'column') return <SidebarColumn {...props} />;
  return (
    <div className={styles.popover}>
      <Calendars />
    </div>
  );
}

function SidebarColumn({ collapsed, width, onWidthChange, onWidthChosen, ...month }: ColumnProps) {
  const [isResizing, setResizing] = useState(false);
  // The calendar beside the column is drawn first.
  const hasContent = useDeferredValue(true, false);
  // Collapsing sets the outer width to 0, but the panel inside keeps `width`, so its content is
  // not squeezed into new lines.
  return (
    <>
      <aside
        aria-label="日历侧栏"
        className={`${styles.column} ${isResizing ? styles.resizing : ''}`}
        style={{ width: collapsed ? 0 : width }}
      >
        <KeptPanel visible={hasContent && !collapsed}>
          <div className={styles.panel} style={{ width }}>
            <SmallMonth {...month} />
            <Calendars />
          </div>
        </KeptPanel>
      </aside>
      {!collapsed && (
        <WidthSplitter
          label="调整侧栏宽度"
          width={width}
          minWidth={200}
          maxWidth={320}
          defaultWidth={200}
          onWidthChange={onWidthChange}
          onResizing={isActive => {
            // The border reports true when a drag begins and false when it ends. Only the end
            // counts as a choice, so the parent need not store each width on the way.
            setResizing(isActive);
            if (!isActive) onWidthChosen();
          }}
        />
      )}
    </>
  );
}

function SmallMonth({ view, date, onDateChange }: Pick<ColumnProps, 'view' | 'date' | 'onDateChange'>) {
  const settings = useService(appSettingsKey);
  // `settings` stays the same object when a value in it changes. Without this subscription a new
  // first day of the week or the switch for week numbers would not show until something else
  // redraws the month.
  useNotifier(settings.calendarDisplayRevision);
  return (
    <CompactMonthCalendar
      displayMonth={date}
      initialSelection={shownDays(view, date, settings.weekStart)}
      onSelectionChange={([day]) => day && onDateChange(day)}
      cellSize={24}
      showTitle
      showNavigation
      showAdjacentDays
      showWeekNumbers={settings.showWeeks}
      interactive
    />
  );
}

function Calendars() {
  return (
    <>
      <div className={styles.calendars}>
        <CalendarAccountsList showBuiltInAccounts />
      </div>
      <div className={styles.add}>
        <AddCalendarButton />
      </div>
    </>
  );
}
