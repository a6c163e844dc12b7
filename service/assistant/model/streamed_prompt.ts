import type { Asked, ReadData } from './json_prompt.ts';

/** Turns what a model says, piece by piece, into what the app gets. */
export interface StreamedPrompt {
  readonly task: string;
  readonly temperature: number;
  /** What is left of a text is worth reading, other than half of an object. */
  readonly mayBeCutShort: boolean;
  readonly data?: ReadData | undefined;
  write(said: AsyncIterable<string>, asked: Asked): AsyncIterable<string>;
}
