import type { ChangeNotifier } from '../base/change/change_notifier.ts';
import { deviceKey, tickerKey } from './device_services.ts';
import type { Services } from './services.ts';

/** After so many milliseconds out of sight, nobody remembers having chosen a day. */
const longAbsence = 30 * 60_000;
/** The hour at which a day ends for whoever works late. */
const endOfNight = 4;

/**
 * Calls `forget` when a chosen day no longer counts, so that nothing new is entered on it: after a night, and after
 * half an hour in which no view has listened to `choice`.
 */
export function whenForgotten(services: Services, choice: ChangeNotifier, forget: () => void): void {
  const { clock } = services.get(deviceKey);
  const ticker = services.get(tickerKey);
  const currentDay = () => clock.now.with({ hour: clock.now.hour - endOfNight }).epochDay;
  let day = currentDay();
  let seenAt = clock.instant;
  ticker.minutes.listen(() => {
    if (choice.hasListeners && !ticker.isLate) seenAt = clock.instant;
    const isForgotten = clock.instant - seenAt >= longAbsence || currentDay() !== day;
    if (!isForgotten) return;
    day = currentDay();
    seenAt = clock.instant;
    forget();
  });
}
