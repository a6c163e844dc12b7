import type { Model } from '../../src/ai/rules/answer_source.ts';
import type { PictureReader } from '../pictures/picture_reader.ts';
import type { Listener } from './recognition/speech.ts';

/** What the service tells apps that its assistant can do. They offer nothing else. */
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

/** Pictures are offered while their reader is still being installed: whoever sends one then is told so. */
export function abilitiesOf({ model, speech, pictures }: AbilityNeeds): Abilities {
  return { ai_model: model !== null, ai_speech: speech !== null, ai_pictures: pictures !== null };
}
