import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import type { Timetable } from '../data/timetable.ts';

/** The present time by the clocks of the term. It draws the view again at each full minute, also after sleep. */
export function useTermTime({ zone }: Timetable): DateTime {
  const { clock } = useService(deviceKey);
  useNotifier(useService(tickerKey).minutes, () => Math.floor(clock.instant / 60_000));
  return DateTime.inZone(clock.instant, zone);
}

/** Today by the clocks of the term, for views that need no time. */
export function useTermToday({ zone }: Timetable): DateTime {
  const { clock } = useService(deviceKey);
  const today = () => DateTime.inZone(clock.instant, zone).epochDay;
  return DateTime.ofEpochDay(useNotifier(useService(tickerKey).minutes, today));
}
