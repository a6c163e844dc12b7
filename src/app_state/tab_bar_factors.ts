import { ValueNotifier } from '../base/change/change_notifier.ts';
import { ServiceKey } from './services.ts';

/** How much of the phone's floating bar shows: the product of both factors, each from 0 to 1. */
export class TabBarFactors {
  /** Goes to 0 while a page scrolls. */
  readonly tabBarScrollFactor = new ValueNotifier(1);
  /** Set by the month page, and counts only there. */
  readonly tabBarAlmanacFactor = new ValueNotifier(1);
  /** Whether something that is open lies over the bar and the button for new items. */
  readonly isCovered = new ValueNotifier(false);
}

export const tabBarFactorsKey = new ServiceKey<TabBarFactors>('tabBarFactors');
