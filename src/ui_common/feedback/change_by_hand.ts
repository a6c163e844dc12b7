import { changeEffectsKey, type TakeBack } from '../../app_state/effects.ts';
import type { Services } from '../../app_state/services.ts';
import { storedOrTold } from './stored_or_told.ts';
import { type ToastOptions, toastCenterKey } from './toast_center.ts';

const takeBackLabel = '撤销';

/**
 * Makes a change without a form, where a hand slips easily: says what has happened, and stores again what was there
 * before when the user wants that. Nothing is said where nothing was stored, or where `describe` gives null.
 */
export async function changeByHand<T>(
  services: Services,
  change: () => Promise<T>,
  describe: (outcome: T) => string | null,
  options: Pick<ToastOptions, 'isQuiet'> = {},
): Promise<T> {
  const stored: TakeBack[] = [];
  const { toast } = services.get(toastCenterKey);
  const { count } = toast;
  const leave = services.get(changeEffectsKey).join({
    stored: (_kind, _changes, takeBack) => stored.push(takeBack),
  });
  const outcome = await change().finally(leave);
  // The change may have shown a message that knows more, and offers something better than to take it back.
  const told = toast.count > count ? toast.value : null;
  const text = describe(outcome);
  if (text !== null && stored.length > 0 && (!told?.action || told.action.label === takeBackLabel)) {
    const takeBack = async () => {
      for (const takeBack of stored.toReversed()) await takeBack();
    };
    offerToTakeBack(services, told?.text ?? text, takeBack, told ? {} : options);
  }
  return outcome;
}

export function offerToTakeBack(
  services: Services,
  text: string,
  takeBack: TakeBack,
  options: Pick<ToastOptions, 'isQuiet' | 'isLow'> = {},
): void {
  const toasts = services.get(toastCenterKey);
  const run = async () => {
    await takeBack();
    // Otherwise the stored change would be read out as a new one.
    toasts.say('已撤销');
  };
  toasts.showToast(text, {
    ...options,
    action: {
      label: takeBackLabel,
      run: () => void storedOrTold(services, run, '没有撤销，请重试'),
      worksEverywhere: true,
    },
  });
}
