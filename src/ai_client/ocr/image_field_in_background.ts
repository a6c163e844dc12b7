import { CanceledException } from '../../base/async/canceled_exception.ts';
import { FormatError } from '../../base/text/format_error.ts';
import { imageField } from './image_field.ts';
import type { ImageFieldAnswer } from './image_field_worker.ts';

/** Like `imageField`, without holding up the window. Ends with the signal. */
export async function imageFieldInBackground(picture: Uint8Array, signal: AbortSignal): Promise<Uint8Array> {
  if (typeof Worker === 'undefined') return new TextEncoder().encode(await imageField(picture));
  const { default: FieldWorker } = await import('./image_field_worker.ts?worker&inline');
  if (signal.aborted) throw new CanceledException('canceled');
  const worker = new FieldWorker();
  try {
    const { field, refusal = '图片无法读取，请重新选择。' } = await new Promise<ImageFieldAnswer>(
      (resolve, reject) => {
        signal.addEventListener('abort', () => reject(new CanceledException('canceled')));
        worker.onerror = ({ message }) => reject(new Error(message));
        worker.onmessage = ({ data }: MessageEvent<ImageFieldAnswer>) => resolve(data);
        worker.postMessage(picture);
      },
    );
    if (!field) throw new FormatError(refusal);
    return field;
  } finally {
    worker.terminate();
  }
}
