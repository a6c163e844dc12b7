import type { Cancel } from '../base/time/clock.ts';
import { ServiceKey } from './services.ts';

/** Plays the app's sounds in this window. They never fail: what cannot be played stays silent. */
export interface Sounds {
  /** So that `play` begins at once. */
  prepare(address: string): Promise<void>;
  /** Gives what stops it. */
  play(address: string, options?: { readonly loop?: boolean }): Cancel;
}

export const soundsKey = new ServiceKey<Sounds>('sounds');
