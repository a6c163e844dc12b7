import type { Listenable } from '../base/change/change_notifier.ts';
import type { Cancel } from '../base/time/clock.ts';
import { ServiceKey } from './services.ts';

/** The address of a sound of the app's, or a sound that the user brought. */
export type SoundSource = string | Uint8Array;

/** Plays sounds in this window. They never fail: what cannot be played stays silent. */
export interface Sounds {
  /** The browser keeps this window silent until the user has pressed something in it. */
  readonly isMuted: Listenable & { readonly value: boolean };
  /** So that `play` begins at once. False when it cannot be played. */
  prepare(sound: SoundSource): Promise<boolean>;
  /** Gives what stops it. */
  play(sound: SoundSource, options?: { readonly loop?: boolean }): Cancel;
}

export const soundsKey = new ServiceKey<Sounds>('sounds');
