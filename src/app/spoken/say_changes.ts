import { deviceKey } from '../../app_state/device_services.ts';
import { changeEffectsKey } from '../../app_state/effects.ts';
import type { Services } from '../../app_state/services.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';

/** Whoever does not see the page hears what each change of theirs has come to. */
export function sayChanges(services: Services): void {
  services.get(changeEffectsKey).join({
    stored(kind, changes) {
      void import('./words_for_changes.ts').then(({ wordsForChanges }) => {
        const words = wordsForChanges(kind, changes, services.get(deviceKey).clock.today.year);
        if (words) services.get(toastCenterKey).sayUnlessTold(words);
      }, console.error);
    },
  });
}
