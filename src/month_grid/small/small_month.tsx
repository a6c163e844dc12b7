import { type KeyboardEvent, useLayoutEffect, useRef, useState } from 'react';
import type { DateTime } from '../../base/time/date_time.ts';
import { dayAfterKey } from '../day_keys.ts';
import { firstOfMonthSince1900, monthIndexSince1900 } from '../month_geometry.ts';
import { DayTable, type DayTableLook } from './day_table.tsx';
import { MonthPager } from './month_pager.tsx';

interface SmallMonthProps extends DayTableLook {
  /** Of the month, since January 1900. */
  readonly index: number;
  readonly onIndexChanged: (index: number) => void;
  /** Where the keyboard begins, as a rule the selected day. */
  readonly startDay: DateTime;
  readonly autoFocus?: boolean;
}

/** A month in which the user finds a day: other months follow by swipe, wheel and keyboard. */
export function SmallMonth({ index, onIndexChanged, startDay, autoFocus = false, ...look }: SmallMonthProps) {
  const { weekStart, onDayChosen } = look;
  const box = useRef<HTMLDivElement>(null);
  const [focusedDay, setFocusedDay] = useState(autoFocus ? startDay : null);
  const tabStop =
    [focusedDay, startDay].find(day => day && monthIndexSince1900(day) === index) ??
    firstOfMonthSince1900(index);

  // The day may have moved to another page.
  useLayoutEffect(() => {
    if (focusedDay) box.current?.querySelector<HTMLElement>('[tabindex="0"]')?.focus({ preventScroll: true });
  }, [focusedDay]);

  function press(event: KeyboardEvent): void {
    const day = dayAfterKey(tabStop, event, weekStart);
    if (!day) return;
    event.preventDefault();
    setFocusedDay(day);
    if (monthIndexSince1900(day) !== index) onIndexChanged(monthIndexSince1900(day));
  }

  function choose(day: DateTime): void {
    setFocusedDay(day);
    onDayChosen?.(day);
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys are those of the days in it.
    <div ref={box} onKeyDown={onDayChosen && press}>
      <MonthPager
        index={index}
        onIndexChanged={onIndexChanged}
        page={shown => (
          <DayTable
            {...look}
            month={firstOfMonthSince1900(shown)}
            tabStop={shown === index ? tabStop : null}
            onDayChosen={onDayChosen && choose}
          />
        )}
      />
    </div>
  );
}
