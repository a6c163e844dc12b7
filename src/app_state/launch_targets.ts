import type { ValueNotifier } from '../base/change/change_notifier.ts';
import type { DateTime } from '../base/time/date_time.ts';
import { ServiceKey } from './services.ts';

/**
 * The ways to a part of the app for whoever has no more than a text: cards, banners, links. Where the page is known, its
 * `PageKey` leads there.
 */
export interface LaunchTargets {
  /** A tool by one of its names, such as "birthday". False when it has no page yet. */
  openFeature(name: string, day?: DateTime): boolean;
  /** What stands behind a tab, such as "todo". False when it has no page yet. */
  openModule(id: string): boolean;
  /** Leaves whatever is open. False: the link leads nowhere in the app. */
  handleDeepLink(link: string): Promise<boolean>;
  /** The same for links of widgets: one that leads nowhere leads to 月历. */
  handleWidgetOpenUrl(link: string): Promise<void>;
}

/** Null while there is no home page. */
export const launchTargetsKey = new ServiceKey<ValueNotifier<LaunchTargets | null>>('launchTargets');
