import type { Model } from './answer_source.ts';

/** As apps are told. They offer nothing else. */
export interface Abilities {
  readonly ai_model: boolean;
  readonly ai_speech: boolean;
  readonly ai_pictures: boolean;
}

export function abilitiesOf(model: Model | null): Abilities {
  return { ai_model: model !== null, ai_speech: false, ai_pictures: false };
}
