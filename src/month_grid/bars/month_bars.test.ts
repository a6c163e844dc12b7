/*
 * Pins down when an item counts as over, and when a bar is drawn anew to show it, both seen from
 * 10:00 on 4 June 2025.
 */
import { expect, test } from 'vitest';
import { ManualClock } from '../../../host/testing/manual_clock.ts';
import { RevisionCounter, ValueNotifier } from '../../base/change/change_notifier.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { Ticker } from '../../base/time/ticker.ts';
import { entry } from './fixtures/entries.ts';
import { isItemEnded, MonthBarsState } from './month_bars.ts';

const now = DateTime.wall(2025, 6, 4, 10);

test.each([
  [entry('3'), true],
  [entry('4'), false],
  [entry('2', '4'), false],
  [entry('4 08:00', '4 09:59'), true],
  [entry('4 09:00', '4 10:01'), false],
  [entry('4 09:00'), true],
])('what is over: %#', (item, ended) => {
  expect(isItemEnded(item, now)).toBe(ended);
});

test('a bar is dimmed in the minute after its item has ended, if the user wants that', () => {
  const clock = new ManualClock(now.instant);
  const settings = {
    dimExpiredEvents: false,
    calendarEventColorMode: 'soft' as const,
    calendarDisplayRevision: new RevisionCounter(),
  };
  const state = new MonthBarsState({ settings, ticker: new Ticker(clock, new ValueNotifier(true)), clock });
  const drawn: boolean[] = [];
  const close = state.attach(() => drawn.push(state.isDimmed(entry('4 09:00', '4 10:01'))));
  clock.advance(30_000);
  settings.dimExpiredEvents = true;
  // Changing the setting alone draws nothing; this revision does, at 10:00:30.
  settings.calendarDisplayRevision.increment();
  // Runs to 10:02. The tick at 10:01 still draws false, as the item ends at that very moment and
  // isBefore is strict; the next one draws true.
  clock.advance(90_000);
  expect(drawn).toEqual([false, false, true]);
  close();
});
