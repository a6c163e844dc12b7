import { ValueNotifier } from '../base/change/change_notifier.ts';
import { ServiceKey } from './services.ts';

/** How far the phone's floating bar shows, from 0 to 1: the product of both. */
export class TabBarFactors {
  /** Goes to 0 while a page scrolls. */
  readonly tabBarScrollFactor = new ValueNotifier(1);
  /** Set by the month page, and counts only there. */
  readonly tabBarAlmanacFactor = new ValueNotifier(1);
  /** What is open lies over it, and over the button for new items. */
  readonly isCovered = new ValueNotifier(false);
}

export const tabBarFactorsKey = new ServiceKey<TabBarFactors>('tabBarFactors');
