import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import type { Listenable } from '../../base/change/change_notifier.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';

const stillTime: Listenable = { listen: () => () => {} };

/** The present time. It draws the view again with each second or minute. Null for a clock that is not live. */
export function useClockTime(isLive: boolean, showsSeconds: boolean): DateTime | null {
  const { clock } = useService(deviceKey);
  const ticker = useService(tickerKey);
  const unit = showsSeconds ? 1_000 : 60_000;
  const changes = showsSeconds ? ticker.seconds : ticker.minutes;
  useNotifier(isLive ? changes : stillTime, () => (isLive ? Math.floor(clock.now.reading / unit) : 0));
  return isLive ? DateTime.fromInstant(clock.instant) : null;
}
