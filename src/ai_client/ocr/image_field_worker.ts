import { FormatError } from '../../base/text/format_error.ts';
import { imageField } from './image_field.ts';

export interface ImageFieldAnswer {
  /** Bytes reach the window without being copied. */
  readonly field?: Uint8Array<ArrayBuffer>;
  /** Why there is none, for the user. */
  readonly refusal?: string;
}

self.onmessage = async ({ data }: MessageEvent<Uint8Array>) => {
  const answer = await answerTo(data);
  self.postMessage(answer, { transfer: answer.field ? [answer.field.buffer] : [] });
};

async function answerTo(picture: Uint8Array): Promise<ImageFieldAnswer> {
  try {
    return { field: new TextEncoder().encode(await imageField(picture)) };
  } catch (error) {
    // The window would never hear of an error that is thrown here.
    return error instanceof FormatError ? { refusal: error.message } : {};
  }
}
