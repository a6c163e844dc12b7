import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { useService } from './services_context.tsx';
import { useNotifier } from './use_notifier.tsx';

/** Today, for what counts days. Draws the view again when another day begins, also during sleep. */
export function useToday(): DateTime {
  const { clock } = useService(deviceKey);
  return DateTime.ofEpochDay(useNotifier(useService(tickerKey).days, () => clock.today.epochDay));
}
