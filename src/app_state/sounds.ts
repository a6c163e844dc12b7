import type { Listenable } from '../base/change/change_notifier.ts';
import type { Cancel } from '../base/time/clock.ts';
import { ServiceKey } from './services.ts';

/** The address of one of the app's own sounds, or the bytes of one that the user has brought. */
export type SoundSource = string | Uint8Array;

/** Plays sounds in this window. They never fail: what cannot be played stays silent. */
export interface Sounds {
  /** Whether the browser keeps this window silent, which it does until the user has pressed something in it. */
  readonly isMuted: Listenable & { readonly value: boolean };
  /** Loads a sound, so that `play` begins at once. False when it cannot be played. */
  prepare(sound: SoundSource): Promise<boolean>;
  /** The result stops it. */
  play(sound: SoundSource, options?: { readonly loop?: boolean }): Cancel;
}

export const soundsKey = new ServiceKey<Sounds>('sounds');
