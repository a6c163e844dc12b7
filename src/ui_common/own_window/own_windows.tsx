import { ValueNotifier } from '../../base/change/change_notifier.ts';

/** The small windows of the app, the newest last. They are seen also while the app itself is not. */
export const ownWindows = new ValueNotifier<readonly Window[]>([]);

/** A window whose frames and idle moments go on: those of a minimised window stand still. */
export function windowInSight(): Window {
  return (document.hidden && ownWindows.value.findLast(own => !own.document.hidden)) || window;
}
