import type { PositionAnswer, Positions } from '../position.ts';

/** A position of the last two minutes is good enough: nobody has gone far since then. */
const longestAge = 120_000;
const longestWait = 20_000;

export class BrowserPositions implements Positions {
  async find({ mayAsk }: { readonly mayAsk: boolean }): Promise<PositionAnswer> {
    const { state } = await navigator.permissions.query({ name: 'geolocation' });
    if (state === 'denied') return 'refusedForGood';
    if (state === 'prompt' && !mayAsk) return 'refused';
    return new Promise(resolve => {
      navigator.geolocation.getCurrentPosition(
        ({ coords: { latitude, longitude } }) => resolve({ latitude, longitude }),
        ({ code, PERMISSION_DENIED }) => resolve(code === PERMISSION_DENIED ? 'refused' : 'none'),
        { maximumAge: longestAge, timeout: longestWait },
      );
    });
  }
}
