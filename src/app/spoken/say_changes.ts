/*
 * Joins the effects of stored changes, and turns each batch into at most one message for the toast
 * center.
 */
import { deviceKey } from '../../app_state/device_services.ts';
import { changeEffectsKey } from '../../app_state/effects.ts';
import type { Services } from '../../app_state/services.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';

/** Tells users who do not see the page what each of their changes has come to. */
export function sayChanges(services: Services): void {
  services.get(changeEffectsKey).join({
    stored(kind, changes) {
      const modules = [
        import('./words_for_changes.ts'),
        import('../../events/operations/tell_where_hidden.ts'),
      ] as const;
      // Not awaited, so `stored` returns before the words are ready. A failed import or wording
      // ends in the console.
      void Promise.all(modules).then(([{ wordsForChanges }, { firstShownStart }]) => {
        const { today } = services.get(deviceKey).clock;
        const words = wordsForChanges(
          kind,
          changes,
          today.year,
          item => item.start && firstShownStart(services, item, item.start),
        );
        // Null words, as after an edited note, say nothing.
        if (words) services.get(toastCenterKey).sayUnlessTold(words);
      }, console.error);
    },
  });
}
