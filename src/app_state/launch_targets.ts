import type { ValueNotifier } from '../base/change/change_notifier.ts';
import type { DateTime } from '../base/time/date_time.ts';
import { ServiceKey } from './services.ts';

/** Opens a part of the app by a text: for cards, banners and links. Code that knows the page uses its `PageKey`. */
export interface LaunchTargets {
  /** Opens a tool by one of its names, such as "birthday". False when it has no page. */
  openFeature(name: string, day?: DateTime): boolean;
  /** Opens what belongs to a tab, such as "todo". False when it has no page. */
  openModule(id: string): boolean;
  /** Leaves whatever is open and follows the link. False: it leads nowhere in the app. */
  handleDeepLink(link: string): Promise<boolean>;
  /** Follows the link of a widget. One that leads nowhere opens 月历. */
  handleWidgetOpenUrl(link: string): Promise<void>;
}

/** Null while there is no home page. */
export const launchTargetsKey = new ServiceKey<ValueNotifier<LaunchTargets | null>>('launchTargets');
