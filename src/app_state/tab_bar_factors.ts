import { ValueNotifier } from '../base/change/change_notifier.ts';
import { ServiceKey } from './services.ts';

/** How far the phone's floating bar shows, from 0 to 1: the product of both. */
export class TabBarFactors {
  /** Goes to 0 while a page scrolls. */
  readonly tabBarScrollFactor = new ValueNotifier(1);
  /** Set by the month page, and counts only there. */
  readonly tabBarAlmanacFactor = new ValueNotifier(1);
}

export const tabBarFactorsKey = new ServiceKey<TabBarFactors>('tabBarFactors');
