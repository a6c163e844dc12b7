import type { JsonObject } from '../../../src/base/text/json_object.ts';
import type { Asked } from './json_prompt.ts';

/** Turns what a model says, piece by piece, into what the app gets. */
export interface StreamedPrompt {
  readonly task: string;
  readonly temperature: number;
  /** What is left of a text is worth reading, other than half of an object. */
  readonly mayBeCutShort: boolean;
  /** What the model is told of the request; all of it unless said. */
  readonly send?: (body: JsonObject) => JsonObject;
  write(said: AsyncIterable<string>, asked: Asked): AsyncIterable<string>;
}
