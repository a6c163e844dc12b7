import { changeEffectsKey, type TakeBack } from '../../app_state/effects.ts';
import type { Services } from '../../app_state/services.ts';
import { storedOrTold } from './stored_or_told.ts';
import { toastCenterKey } from './toast_center.ts';

/**
 * For what is changed without a form, where a hand slips easily: says what has happened, and stores again what was there
 * before when the user wants that. Nothing is said where nothing was stored, or for a null.
 */
export async function changeByHand<T>(
  services: Services,
  change: () => Promise<T>,
  describe: (outcome: T) => string | null,
): Promise<T> {
  const stored: TakeBack[] = [];
  const leave = services.get(changeEffectsKey).join({
    stored: (_kind, _changes, takeBack) => stored.push(takeBack),
  });
  const outcome = await change().finally(leave);
  const text = stored.length > 0 ? describe(outcome) : null;
  if (text !== null) {
    offerToTakeBack(services, text, async () => {
      for (const takeBack of stored.toReversed()) await takeBack();
    });
  }
  return outcome;
}

export function offerToTakeBack(services: Services, text: string, takeBack: TakeBack): void {
  const run = () => void storedOrTold(services, async () => void (await takeBack()), '没有撤销，请重试');
  services.get(toastCenterKey).showToast(text, { action: { label: '撤销', run, worksEverywhere: true } });
}
