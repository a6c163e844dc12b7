import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import type { Timetable } from '../data/timetable.ts';

/** This moment, as the clocks of the term show it. Draws the view again at each full minute, also after sleep. */
export function useTermTime({ zone }: Timetable): DateTime {
  const { clock } = useService(deviceKey);
  useNotifier(useService(tickerKey).minutes, () => Math.floor(clock.instant / 60_000));
  return DateTime.inZone(clock.instant, zone);
}

/** The same for what only needs the day. */
export function useTermToday({ zone }: Timetable): DateTime {
  const { clock } = useService(deviceKey);
  const today = () => DateTime.inZone(clock.instant, zone).epochDay;
  return DateTime.ofEpochDay(useNotifier(useService(tickerKey).minutes, today));
}
