import { type FocusEvent, memo, useCallback, useState } from 'react';
import { flushSync } from 'react-dom';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { Pager, scrollingPageOf } from '../../ui_common/pager/pager.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import type { DaySelection } from '../grid/day_selection.ts';
import { monthHeaderHeight } from '../grid/month_layout.ts';
import { MonthPage } from '../grid/month_page.tsx';
import type { MonthPageOptions } from '../grid/month_page_options.ts';
import { firstOfMonthSince1900, monthCount, monthGeometry } from '../month_geometry.ts';

interface PickerMonthsProps {
  readonly index: number;
  readonly onIndexChange: (index: number) => void;
  readonly selection: DaySelection;
}

/** The height of the picker's buttons, which stay in sight over the end of the page. */
const buttonsHeight = 72;

const look: MonthPageOptions = {
  isPicker: true,
  showsDots: true,
  showsHeader: false,
  showsWeekNumbers: false,
  showsOtherMonths: false,
  showsLines: false,
  dayFontSize: 16,
  lunarFontSize: 11,
};

/** The months of the calendar, small enough for a dialog. */
export function PickerMonths({ index, onIndexChange, selection }: PickerMonthsProps) {
  const settings = useService(appSettingsKey);
  const [width, setWidth] = useState(0);
  const measure = useCallback((box: HTMLElement | null) => {
    if (!box) return;
    // Drawn at once, before the new width is seen.
    const observer = new ResizeObserver(
      ([entry]) => entry && flushSync(() => setWidth(entry.contentRect.width)),
    );
    observer.observe(box);
    return () => observer.disconnect();
  }, []);

  // Square cells where the window is high enough, with room for the number, its label and the dots.
  const rowHeight = Math.max(Math.min(width / 7, window.innerHeight / 12), 50);
  const heightOf = (rowCount: number) => monthHeaderHeight(settings, look) + rowCount * rowHeight;
  const page = (shown: number) => {
    const { rowCount } = monthGeometry(firstOfMonthSince1900(shown), settings.weekStart);
    return <PickerMonth index={shown} width={width} height={heightOf(rowCount)} selection={selection} />;
  };
  return (
    // The room is as high for all months, so that the buttons below stay in their place.
    // biome-ignore lint/a11y/noStaticElementInteractions: the focus is that of a day in it.
    <div ref={measure} style={{ minHeight: heightOf(6) }} onFocus={showWeek}>
      {width > 0 && <Pager index={index} count={monthCount} onIndexChange={onIndexChange} page={page} />}
    </div>
  );
}

/** Brings the focused day into sight where the window is too low. The browser would move the months sideways too. */
export function showWeek({ target }: FocusEvent): void {
  const page = scrollingPageOf(target);
  if (!page) return;
  const [view, day] = [page.getBoundingClientRect(), target.getBoundingClientRect()];
  const below = day.bottom + buttonsHeight - view.bottom;
  page.scrollTop += Math.max(below, 0) + Math.min(day.top - view.top, 0);
}

interface PickerMonthProps {
  readonly index: number;
  readonly width: number;
  readonly height: number;
  readonly selection: DaySelection;
}

/** A month of the picker. It is not drawn again when others come into sight. */
const PickerMonth = memo(function PickerMonth({ index, ...props }: PickerMonthProps) {
  return <MonthPage {...props} month={firstOfMonthSince1900(index)} options={look} />;
});
