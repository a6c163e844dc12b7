import type { DateTime } from '../../../base/time/date_time.ts';
import { useClockTime } from '../../../tools/clocks/use_clock_time.tsx';
import type { CardProps } from '../card_props.ts';

/**
 * The present minute, as the device's clock shows it. Where the card does not answer, the time that its board gives.
 */
export function useCardTime({ now, actions }: Pick<CardProps, 'now' | 'actions'>): DateTime {
  return (
    useClockTime(actions !== null, false)
      ?.toDeviceTime()
      .asWall() ?? now
  );
}
