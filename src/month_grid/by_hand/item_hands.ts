import { ValueNotifier } from '../../base/change/change_notifier.ts';
import type { Gesture } from '../../ui_common/drag/pointer_press.ts';

/** What a mouse or a finger is doing with the items of a view. */
export abstract class ItemHands {
  /** Whether something is going on. The view stays where it is meanwhile, unless something is held at an edge. */
  readonly isBusy = new ValueNotifier(false);
  /** The item on which a finger has rested. Until the next press its ends can be taken hold of. */
  readonly selectedItemId = new ValueNotifier<string | null>(null);
  /** The item under the mouse, which needs no rest to take hold of its ends. */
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
