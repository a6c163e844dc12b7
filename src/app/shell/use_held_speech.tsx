/*
 * Turns a hold on a button into speech for the assistant. When the gesture begins, the assistant
 * gets a notifier and a promise; moves then update the notifier, and letting go settles the
 * promise.
 */
import type { RefObject } from 'react';
import { assistantEntryKey, type HeldPress } from '../../app_state/assistant_entry.ts';
import { ValueNotifier } from '../../base/change/change_notifier.ts';
import { useSpeech } from '../../ui_common/assistant/use_speech.tsx';
import { useGestures } from '../../ui_common/drag/use_gestures.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';

/** How far up a finger has to move to send nothing, in pixels. */
const cancelDistance = 60;

/** Lets the user speak to the assistant while they hold the button. */
export function useHeldSpeech(button: RefObject<HTMLElement | null>): void {
  const assistant = useService(assistantEntryKey);
  const canSpeak = useSpeech();
  useGestures(button, ({ clientY }) => {
    if (!canSpeak) return null;
    const isInCancelZone = new ValueNotifier(false);
    // Does nothing until `begin` puts the promise's resolver here.
    let letGo: (outcome: Awaited<HeldPress['outcome']>) => void = () => {};
    return {
      rest: 500,
      mouseRests: true,
      begin() {
        const outcome: HeldPress['outcome'] = new Promise(resolve => {
          letGo = resolve;
        });
        assistant.speakWhileHeld({ isInCancelZone, outcome });
      },
      move({ top }) {
        // A press at 700 with `top` at 639 gives 61 and cancels; at 640 it gives 60 and still
        // sends. Moving back down clears the zone.
        isInCancelZone.value = clientY - top > cancelDistance;
      },
      end: () => letGo(isInCancelZone.value ? 'canceled' : 'sent'),
      cancel: () => letGo('canceled'),
    };
  });
}
