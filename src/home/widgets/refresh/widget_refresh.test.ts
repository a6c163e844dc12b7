/*
 * Drives WidgetRefresh with a clock moved by hand and notes the time of each refresh. One instance
 * runs through all the steps, so what one step leaves waiting or held would show up in the next.
 */
import { expect, test, vi } from 'vitest';
import { ManualClock } from '../../../../host/testing/manual_clock.ts';
import { WidgetRefresh } from './widget_refresh.ts';

test('many changes are one refresh, at once or soon after the last one, and none while the widget is held', () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const clock = new ManualClock(0);
  const times: number[] = [];
  let fails = false;
  const refresh = new WidgetRefresh(clock, () => {
    times.push(clock.instant);
    if (fails) throw new Error('no data');
  });
  const after = (milliseconds: number) => {
    const begun = clock.instant;
    times.length = 0;
    clock.advance(milliseconds);
    return times.map(time => time - begun);
  };

  refresh.scheduleWidgetRefresh();
  clock.advance(300);
  refresh.scheduleWidgetRefresh();
  // The second call came at 300 and began the pause anew, so the refresh runs at 1100, which is
  // 800 after this point.
  expect(after(5_000)).toEqual([800]);

  // An urgent refresh takes the scheduled one along.
  refresh.scheduleWidgetRefresh();
  refresh.refreshWidgetsNow();
  clock.advance(30);
  refresh.refreshWidgetsNow();
  // An urgent call does not restart a pause that is running: 30 of the 50 had passed, so 20
  // remain. The scheduled refresh was cancelled by that run.
  expect(after(5_000)).toEqual([20]);

  refresh.scheduleWidgetRefresh();
  refresh.setWidgetRefreshDeferred(true);
  refresh.setWidgetRefreshDeferred(true);
  refresh.refreshWidgetsNow();
  expect(after(5_000)).toEqual([]);
  refresh.setWidgetRefreshDeferred(false);
  expect(after(5_000)).toEqual([50]);
  refresh.setWidgetRefreshDeferred(true);
  refresh.setWidgetRefreshDeferred(false);
  expect(after(5_000)).toEqual([]);

  fails = true;
  refresh.refreshWidgetsNow();
  expect(after(5_000)).toEqual([50]);
  refresh.scheduleWidgetRefresh();
  expect(after(5_000)).toEqual([800]);
});
