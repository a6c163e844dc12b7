import { FormatError } from '../../base/text/format_error.ts';
import { imageForm } from './image_field.ts';

export interface ImageFormAnswer {
  /** The body of the request. Its bytes reach the window without being copied. */
  readonly form?: Uint8Array<ArrayBuffer>;
  /** Why there is no body, in words for the user. */
  readonly refusal?: string;
}

self.onmessage = async ({ data }: MessageEvent<Blob>) => {
  const answer = await answerTo(data);
  self.postMessage(answer, { transfer: answer.form ? [answer.form.buffer] : [] });
};

async function answerTo(picture: Blob): Promise<ImageFormAnswer> {
  try {
    return { form: await imageForm(new Uint8Array(await picture.arrayBuffer())) };
  } catch (error) {
    // The window would never hear of an error that is thrown here.
    return error instanceof FormatError ? { refusal: error.message } : {};
  }
}
