import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { selectedDayKey } from '../../month_grid/grid/day_selection.ts';
import { calendarPagesKey } from './calendar_pages.ts';

/**
 * Who leaves the calendar on today finds it on today in the morning, and enters nothing on yesterday. While somebody looks
 * at it, the chosen day stays.
 */
export function followToday(services: Services): void {
  const { clock } = services.get(deviceKey);
  const ticker = services.get(tickerKey);
  let { today } = clock;
  ticker.days.listen(() => {
    const yesterday = today;
    today = clock.today;
    const isLookedAt = services.get(calendarPagesKey).top !== null && !ticker.isLate;
    const selection = services.get(selectedDayKey);
    if (!isLookedAt && selection.day?.isSameDay(yesterday)) selection.day = today;
  });
}
