/*
 * Puts the small month calendars and the date dialogs on sample pages with fixed data. Both kinds
 * of page are wrapped in `SamplePage`, which sets up the sample calendar and inside it a
 * presenter, whose host stands after the content. `OpenSample` hands a table of openers to the
 * buttons, each opener returns the promise of its dialog, and the answer comes back as text. That
 * text is kept in state and shown in a status line.
 */
import Typography from '@mui/material/Typography';
import { type ReactNode, useContext, useState } from 'react';
import { DateTime } from '../../base/time/date_time.ts';
import { toPickedDate } from '../../calendar_core/lunar/picked_date.ts';
import { OpenLayers } from '../../ui_common/dialogs/open_layers.ts';
import { Presenter, presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { PresenterHost } from '../../ui_common/dialogs/presenter_host.tsx';
import { type ToastCenter, toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { OpenerButtons, type Openers } from '../../ui_common/gallery/opener_buttons.tsx';
import { ServicesContext, useService } from '../../ui_common/state/services_context.tsx';
import { SampleCalendar } from '../grid/samples/sample_calendar.tsx';
import { ordinaryEvents, sampleColors } from '../grid/samples/sample_events.ts';
import { pickDateRange } from '../pickers/pick_date_range.tsx';
import { showSheetDatePicker } from '../pickers/show_date_picker_for_style.tsx';
import { CompactMonthCalendar } from './compact_month_calendar.tsx';
import { showWheelDatePicker } from './show_wheel_date_picker.tsx';
import { showYearMonthPanel } from './show_year_month_panel.tsx';
import styles from './small_calendar_samples.module.css';

/**
 * Fixed, so that the samples look the same on whatever day they are opened.
 */
const today = DateTime.wall(2025, 10, 21);
/**
 * The seven days from Monday 13 to Sunday 19 October 2025, the week before that of `today`.
 */
const week = Array.from({ length: 7 }, (_, index) => DateTime.wall(2025, 10, 13 + index));
/**
 * Counts by epoch day for the 24 days that end with `today`, going backwards. 21 October gets 0,
 * 20 October 1, 16 October 5, and 15 October begins again at 0; the last entry is 28 September
 * with 5.
 */
const checkIns = new Map(Array.from({ length: 24 }, (_, day) => [today.epochDay - day, day % 6]));

export function CompactSamples() {
  // Starts as the whole week, and takes over what the user selects in the first calendar.
  const [chosen, setChosen] = useState<readonly DateTime[]>(week);
  return (
    <SamplePage>
      <div className={styles.months}>
        <CompactMonthCalendar
          displayMonth={today}
          showTitle
          showNavigation
          showAdjacentDays
          showWeekNumbers
          interactive
          cellSize={24}
          initialSelection={chosen}
          onSelectionChange={setChosen}
        />
        <CompactMonthCalendar
          displayMonth={today}
          showTitle
          showNavigation
          showAdjacentDays
          interactive
          cellSize={24}
        />
        <CompactMonthCalendar displayMonth={DateTime.wall(2026, 2)} showTitle showWeekNumbers cellSize={24} />
        <CompactMonthCalendar
          displayMonth={today}
          showTitle
          cellSize={19}
          dayStyle={{ fontSize: '0.5625rem' }}
        />
        <CompactMonthCalendar
          displayMonth={today}
          showTitle
          cellSize={18}
          heatCounts={checkIns}
          heatColor={0xff2e9d5b}
        />
      </div>
    </SamplePage>
  );
}

/**
 * The keys are the names by which the views ask for an opener, so a key renamed here must be
 * renamed in small_calendars.screen.tsx too. An opener that leaves out its second parameter opens
 * without an anchor.
 */
const openers: Openers = {
  年月面板: (presenter, button) => showYearMonthPanel(presenter, today, button),
  选择日期: presenter => showWheelDatePicker(presenter, { initialDate: DateTime.wall(2025, 10, 9) }),
  公历与农历: presenter =>
    showWheelDatePicker(presenter, {
      initialDate: DateTime.wall(2023, 3, 22),
      dateType: 'all',
      startInLunar: true,
    }),
  // Unlike the two above, this one passes the button on as the anchor, which also narrows the
  // sheet from 460 to 360. The day is 29 February of year 0, a leap year by the Gregorian rule, as
  // 0 is divisible by 400.
  在字段旁: (presenter, anchor) =>
    showWheelDatePicker(presenter, { initialDate: DateTime.wall(0, 2, 29), anchor }),
  按习惯选择: (presenter, anchor) => showSheetDatePicker(presenter, toPickedDate(today, true), anchor),
  日期范围: presenter =>
    pickDateRange(presenter, {
      title: '选择检查范围（最多一年）',
      initialRange: { start: DateTime.wall(2025, 10, 9), end: today },
    }),
};

/** Buttons for all that opens, one of which is pressed from the start. */
export function OpenSample({ name }: { readonly name: string }) {
  // The text shown until an opener has given its answer.
  const [answer, setAnswer] = useState('还没有选择');
  return (
    <SamplePage>
      <OpenerButtons openers={openers} opened={name} onAnswer={setAnswer} />
      <p role="status">{answer}</p>
    </SamplePage>
  );
}

function SamplePage({ children }: { readonly children: ReactNode }) {
  // Read here, outside `SampleCalendar`, and handed down as a prop, because the services within
  // are those that `SamplePresenter` reads and adds to.
  const toasts = useService(toastCenterKey);
  return (
    <SampleCalendar today={today} events={ordinaryEvents} colors={sampleColors}>
      <SamplePresenter toasts={toasts}>
        <main className={styles.page}>
          <Typography variant="h1">小月历</Typography>
          {children}
        </main>
      </SamplePresenter>
    </SampleCalendar>
  );
}

/** A presenter for the samples, so that what opens finds their days, too. */
function SamplePresenter({
  toasts,
  children,
}: {
  readonly toasts: ToastCenter;
  readonly children: ReactNode;
}) {
  const services = useContext(ServicesContext);
  // The initialiser of `useState` runs in the first render, before the children are rendered, so
  // they already find the service. An effect would come too late for them. The state itself is not
  // used.
  useState(() => services.provide(toastCenterKey, toasts));
  useState(() => services.provide(presenterKey, new Presenter(new OpenLayers())));
  return (
    <>
      {children}
      <PresenterHost />
    </>
  );
}
