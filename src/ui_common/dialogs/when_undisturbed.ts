import { deviceKey } from '../../app_state/device_services.ts';
import { ServiceKey, type Services } from '../../app_state/services.ts';
import { Debouncer } from '../../base/async/debouncer.ts';
import { openLayersKey } from './open_layers.ts';

/** Tells whether the user is in a field, also in one that is a part of its page. */
export const isTypingKey = new ServiceKey<() => boolean>('isTyping');

/** Milliseconds of rest: longer than the first tips take to come, and than it takes to go from one form to the next. */
const restTime = 3_000;

/** The newest of those that wait. They take turns, so that each sees what the one before it has opened. */
const lastTurn = new WeakMap<Services, Promise<void>>();

/**
 * Resolves when no form, dialog, tip or ringing reminder has been open for a while, so that what comes unasked lies
 * over none.
 */
export function whenUndisturbed(services: Services): Promise<void> {
  const before = lastTurn.get(services);
  const turn = before ? before.then(() => untilRest(services)) : untilRest(services);
  lastTurn.set(services, turn);
  return turn;
}

function untilRest(services: Services): Promise<void> {
  const layers = services.get(openLayersKey);
  return new Promise(resolve => {
    const rest = new Debouncer(services.get(deviceKey).clock, restTime, () => {
      if (layers.depth > 0) return;
      if (services.get(isTypingKey)()) {
        rest.schedule();
        return;
      }
      end();
      resolve();
    });
    const end = layers.listen(() => rest.schedule());
    rest.schedule();
  });
}
