import { ValueNotifier } from '../../base/change/change_notifier.ts';
import type { Gesture } from '../../ui_common/drag/press.ts';

/** What a mouse or a finger is doing with the items of a view. */
export abstract class ItemHands {
  /** The view stays where it is meanwhile, unless something is held at an edge. */
  readonly isBusy = new ValueNotifier(false);
  /** A finger has rested on it. Until the next press its ends can be taken hold of. */
  readonly selectedItemId = new ValueNotifier<string | null>(null);
  /** Under the mouse, which needs no such rest. */
  readonly hoveredItemId = new ValueNotifier<string | null>(null);

  whileBusy(gesture: Gesture): Gesture {
    const finish = (how: 'end' | 'cancel') => () => {
      gesture[how]();
      this.isBusy.value = false;
    };
    return {
      ...gesture,
      begin: () => {
        this.isBusy.value = true;
        gesture.begin();
      },
      end: finish('end'),
      cancel: finish('cancel'),
    };
  }
}
