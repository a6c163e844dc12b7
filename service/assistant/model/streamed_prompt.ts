import type { Asked, ReadData } from './json_prompt.ts';

/** Turns what a model says, piece by piece, into what the app gets. */
export interface StreamedPrompt {
  readonly task: string;
  readonly temperature: number;
  /** Whether an answer that was cut short is still worth reading: a text is, half of an object is not. */
  readonly mayBeCutShort: boolean;
  readonly data?: ReadData | undefined;
  write(said: AsyncIterable<string>, asked: Asked): AsyncIterable<string>;
}
