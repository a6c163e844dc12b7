import { type Listenable, ValueNotifier } from '../../../base/change/change_notifier.ts';
import type { Clock } from '../../../base/time/clock.ts';
import { Ticker } from '../../../base/time/ticker.ts';

/**
 * The ticker of the app, for a single card. While the card rests it hears nothing, and once afterwards what it has
 * missed.
 */
export class RestingTicker extends Ticker {
  readonly isResting = new ValueNotifier(false);
  override readonly seconds: Listenable;
  override readonly minutes: Listenable;
  override readonly days: Listenable;

  constructor(clock: Clock, ticker: Ticker) {
    // This ticker needs no timer of its own.
    super(clock, new ValueNotifier(false));
    this.seconds = this.whileAwake(ticker.seconds);
    this.minutes = this.whileAwake(ticker.minutes);
    this.days = this.whileAwake(ticker.days);
  }

  private whileAwake(changes: Listenable): Listenable {
    return {
      listen: listener => {
        let hasMissed = false;
        const tell = () => {
          hasMissed = this.isResting.value;
          if (!hasMissed) listener();
        };
        const cancels = [changes.listen(tell), this.isResting.listen(() => hasMissed && tell())];
        return () => {
          for (const cancel of cancels) cancel();
        };
      },
    };
  }
}
