import { ServiceKey } from '../../app_state/services.ts';
import { ValueNotifier } from '../../base/change/change_notifier.ts';

const [leastHeight, mostHeight] = [30, 200];

/** Height of an hour in pixels. All grids of hours share it until the app ends. */
export const hourHeightKey = new ServiceKey<ValueNotifier<number>>('hourHeight');

export function usualHourHeight(): ValueNotifier<number> {
  return new ValueNotifier(60);
}

export function limitHourHeight(height: number): number {
  return Math.min(Math.max(height, leastHeight), mostHeight);
}
