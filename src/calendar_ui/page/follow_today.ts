import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { whenForgotten } from '../../app_state/when_forgotten.ts';
import { selectedDayKey } from '../../month_grid/grid/day_selection.ts';

/**
 * Brings the calendar back to today for a user who returns to it. While somebody looks at it, the chosen day stays,
 * also at midnight.
 */
export function followToday(services: Services): void {
  const { clock } = services.get(deviceKey);
  const ticker = services.get(tickerKey);
  const selection = services.get(selectedDayKey);
  whenForgotten(services, selection, () => {
    if (selection.day) selection.day = clock.today;
  });
  let { today } = clock;
  ticker.days.listen(() => {
    const yesterday = today;
    today = clock.today;
    if (!selection.day?.isSameDay(yesterday)) return;
    if (selection.hasListeners && !ticker.isLate) selection.isFormerToday = true;
    else selection.day = today;
  });
}
