import type { AppMoments, Moment } from '../../app_state/app_moments.ts';
import { withTimeLimit } from '../../base/async/time_limit.ts';
import type { ValueNotifier } from '../../base/change/change_notifier.ts';
import type { Clock } from '../../base/time/clock.ts';
import type { Ticker } from '../../base/time/ticker.ts';
import type { Windows } from '../../platform/windows.ts';

/** How long to wait until the new day is painted, in milliseconds: everybody looks for that first. */
const timeToPaint = 50;
/** How long saving may take before the window goes, in milliseconds. Whoever ends the window waits a little longer. */
const savingLimit = 3_000;

interface WindowSigns {
  readonly clock: Clock;
  readonly windows: Pick<Windows, 'beforeHandOver'>;
  readonly isVisible: ValueNotifier<boolean>;
  /** The ticker has looked at the clock by the time that the window is seen again. */
  readonly ticker: Ticker;
}

/** Tells those who have joined when the window is left, seen again and given up. */
export function followWindow(moments: AppMoments, signs: WindowSigns): void {
  const { clock, windows, isVisible, ticker } = signs;
  let seenAt = clock.instant;
  let isHidden = !isVisible.value;
  const comeBack = () => {
    const away = clock.instant - seenAt;
    seenAt = clock.instant;
    clock.after(timeToPaint, () => void reach(moments, 'back', away));
  };

  isVisible.listen(() => {
    isHidden = !isVisible.value;
    if (!isHidden) {
      comeBack();
      return;
    }
    seenAt = clock.instant;
    void reach(moments, 'save');
    void reach(moments, 'hidden');
  });
  // A machine that goes to sleep does not hide its windows: only the time tells that it has slept.
  ticker.minutes.listen(() => {
    if (isHidden) return;
    if (ticker.isLate) comeBack();
    else seenAt = clock.instant;
  });
  windows.beforeHandOver(async () => {
    const saved = reach(moments, 'save');
    await withTimeLimit(clock, savingLimit, saved).catch(() => {});
    await Promise.all([saved, reach(moments, 'closed')]);
  });
}

/** Runs all tasks of a moment, and resolves when they have ended. */
async function reach(moments: AppMoments, moment: Moment, away?: number): Promise<void> {
  await Promise.all(
    moments.tasksAt(moment, away).map(async ({ label, run }) => {
      try {
        await run();
      } catch (error) {
        console.error(`[${label}]`, error);
      }
    }),
  );
}
