import type { Model } from '../../src/ai/rules/answer_source.ts';
import type { PictureReader } from '../pictures/picture_reader.ts';
import type { Listener } from './recognition/speech.ts';

/** As apps are told. They offer nothing else. */
export interface Abilities {
  readonly ai_model: boolean;
  readonly ai_speech: boolean;
  readonly ai_pictures: boolean;
}

interface AbilityNeeds {
  readonly model: Model | null;
  readonly speech: Listener | null;
  readonly pictures: PictureReader | null;
}

/** What reads pictures may still be on its way: whoever sends one then hears of it. */
export function abilitiesOf({ model, speech, pictures }: AbilityNeeds): Abilities {
  return { ai_model: model !== null, ai_speech: speech !== null, ai_pictures: pictures !== null };
}
