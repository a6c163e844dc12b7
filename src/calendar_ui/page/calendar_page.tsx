import { useCallback, useContext, useDeferredValue, useMemo, useState } from 'react';
import { flushSync } from 'react-dom';
import { deviceKey } from '../../app_state/device_services.ts';
import type { CalendarView } from '../../app_state/enumerations.ts';
import type { Cancel } from '../../base/time/clock.ts';
import { createAllDayFromRange } from '../../editing/create/draw_event.ts';
import type { MonthPageActions } from '../../month_grid/grid/month_page_options.ts';
import { useBothPanes } from '../../ui_common/layout/two_pane_layout.tsx';
import { usePhoneLayout } from '../../ui_common/look/use_phone_layout.tsx';
import { useHingeSplit } from '../../ui_common/look/use_screen.tsx';
import { aroundHinge } from '../../ui_common/split/around_hinge.ts';
import { KeptPanel } from '../../ui_common/split/kept_panel.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { showDayInfoPopup } from '../day/show_day_info_popup.tsx';
import { dayActions, itemActions } from '../items/month_actions.tsx';
import { ItemPane } from '../panel/item_pane.tsx';
import { itemPanelsKey } from '../panel/item_panels.ts';
import { CalendarSidebar } from '../sidebar/calendar_sidebar.tsx';
import styles from './calendar_page.module.css';
import { type CalendarPageInput, type CalendarPageOptions, CalendarPageState } from './calendar_page.ts';
import { CalendarPageHeader } from './calendar_page_header.tsx';
import { calendarViews } from './calendar_views.tsx';
import { CategoryFilterBar } from './category_filter_bar.tsx';
import { DayPane } from './day_pane.tsx';
import type { CalendarViewProps, RegisteredView } from './registered_view.tsx';

interface CalendarPageProps extends CalendarPageOptions {
  /** The views among which the user can choose. If missing, all. */
  readonly views?: readonly RegisteredView[] | undefined;
  readonly minMonthHeight?: number | undefined;
}

/** The calendar in one of its views, with the user's calendars and the chosen day beside it where there is room. */
export function CalendarPage({ views = calendarViews, minMonthHeight = 0, ...options }: CalendarPageProps) {
  const services = useContext(ServicesContext);
  const input: CalendarPageInput = { services, views, windowSize, ...options };
  const page = useViewState(CalendarPageState, input);
  useBothPanes('always');
  const isOnPhone = usePhoneLayout();
  const { measure, panes: parts } = usePanes(page);
  const { embedded = false } = options;
  const { hasSidebar, dayPlace } = page.layout;
  const panes = dayPlace === 'atCell' ? undefined : parts;
  // At the start the month is seen first, and a moment later what stands beside it.
  const showsDay = useDeferredValue(true, false);

  const actions = useMemo<MonthPageActions>(() => {
    const { clock } = services.get(deviceKey);
    const canCreate = !embedded;
    let forgetPress: Cancel = () => {};
    const ofItems: MonthPageActions = {
      ...itemActions(services, { canCreate }),
      onDayPressed(day, cell) {
        if (page.layout.dayPlace !== 'atCell') {
          services.get(itemPanelsKey).closePane();
          return;
        }
        forgetPress();
        const waiting = new AbortController();
        const open = () => {
          waiting.abort();
          void showDayInfoPopup(services, day, cell, { canCreate });
        };
        const cancel = clock.after(doublePress, open);
        forgetPress = () => {
          cancel();
          waiting.abort();
        };
        // A further press may become anything, such as a second one on the day or a long one. Then this day does not
        // open.
        window.addEventListener('pointerdown', forgetPress, { capture: true, signal: waiting.signal });
      },
    };
    if (embedded) return ofItems;
    const ofDays = dayActions(services, page.selection);
    return {
      ...ofItems,
      ...ofDays,
      onDayDoublePressed(day, cell) {
        forgetPress();
        ofDays.onDayDoublePressed(day, cell);
      },
      onDaysDrawn: (first, last, cell) => createAllDayFromRange(services, { first, last }, cell),
    };
  }, [page, services, embedded]);

  const calendar = (
    <div className={styles.calendar} style={panes && { flex: `0 0 ${panes.firstSize}px` }}>
      <CalendarPageHeader page={page} views={views} />
      <div className={styles.main}>
        {!embedded && <CategoryFilterBar />}
        <div className={styles.view}>
          {views.map(({ id, View }) => (
            <KeptPanel key={id} visible={id === page.viewId}>
              <ShownView {...{ id, View, page, actions, embedded, minMonthHeight }} />
            </KeptPanel>
          ))}
        </div>
      </div>
    </div>
  );
  if (embedded) return <div className={styles.page}>{calendar}</div>;
  return (
    <div ref={measure} className={styles.page}>
      {hasSidebar && <Sidebar page={page} />}
      {/* A hinge would cut what lies over both sides. */}
      <div
        className={`${styles.panes} ${panes?.isSideBySide ? '' : styles[dayPlace]}`}
        style={{ gap: panes?.gap }}
      >
        {calendar}
        {dayPlace !== 'atCell' && (
          <section className={styles.day} style={panes && { flex: 1 }} aria-label="当天日程">
            <ChosenDay page={page} showsDay={showsDay} showsItems={!isOnPhone} />
          </section>
        )}
      </div>
    </div>
  );
}

/** How long a press on a day waits for a second one, in milliseconds. What opened at once would take that. */
const doublePress = 200;

function windowSize() {
  return { width: window.innerWidth, height: window.innerHeight };
}

interface ShownViewProps extends Omit<CalendarViewProps, 'control' | 'selection' | 'filter' | 'selectView'> {
  readonly id: CalendarView;
  readonly View: RegisteredView['View'];
  readonly page: CalendarPageState;
}

/** A view with what it needs of the page. Its control is made when it is first drawn. */
function ShownView({ id, View, page, ...props }: ShownViewProps) {
  return (
    <View
      control={page.controlOf(id)}
      selection={page.selection}
      filter={page.filter}
      selectView={view => page.selectCalendarView(view)}
      {...props}
    />
  );
}

function Sidebar({ page }: { readonly page: CalendarPageState }) {
  // The pressed day is marked first, the sidebar follows.
  const date = useDeferredValue(useNotifier(page.selection, () => page.date));
  return (
    <CalendarSidebar
      form="column"
      collapsed={page.isSidebarFolded}
      width={page.sidebarWidth}
      onWidthChange={width => page.resizeSidebar(width)}
      onWidthChosen={() => page.keepSidebarWidth()}
      view={page.viewId}
      date={date}
      onDateChange={day => page.showDate(day)}
    />
  );
}

interface ChosenDayProps {
  readonly page: CalendarPageState;
  /** Whether the items of the day are drawn, which come after the month. Items can be opened before. */
  readonly showsDay: boolean;
  /** Whether opened items take the place of the day. Else they lie over the page. */
  readonly showsItems: boolean;
}

function ChosenDay({ page, showsDay, showsItems }: ChosenDayProps) {
  const day = useNotifier(page.selection, () => page.date);
  const pane = showsDay && <DayPane day={day} today={page.today} categoryIds={page.filter.categoryIds} />;
  return showsItems ? <ItemPane day={day}>{pane}</ItemPane> : pane;
}

/** Measures the page, and shares it between the two sides of a hinge. */
function usePanes(page: CalendarPageState) {
  const hinge = useHingeSplit();
  const [panes, setPanes] = useState<ReturnType<typeof aroundHinge>>();
  const measure = useCallback(
    (element: HTMLElement | null) => {
      if (!element) return;
      const read = () => {
        const box = element.getBoundingClientRect();
        page.measured(box.width, box.height, hinge);
        setPanes(hinge ? aroundHinge(hinge, box) : undefined);
      };
      // Measured once before the first paint, so that nothing jumps.
      read();
      // Drawn in the same frame, so that nobody sees the parts of the page in places that are too small for them.
      const observer = new ResizeObserver(() => flushSync(read));
      observer.observe(element);
      return () => observer.disconnect();
    },
    [page, hinge],
  );
  return { measure, panes };
}
