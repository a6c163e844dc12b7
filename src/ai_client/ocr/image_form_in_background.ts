import { CanceledException } from '../../base/async/canceled_exception.ts';
import { FormatError } from '../../base/text/format_error.ts';
import { blobInTurns } from '../../ui_common/picture/blob_in_turns.ts';
import { imageForm } from './image_field.ts';
import type { ImageFormAnswer } from './image_form_worker.ts';

/** Like `imageForm`, without holding up the window. Ends with the signal. */
export async function imageFormInBackground(picture: Uint8Array, signal: AbortSignal): Promise<Uint8Array> {
  if (typeof Worker === 'undefined') return imageForm(picture);
  const { default: FormWorker } = await import('./image_form_worker.ts?worker&inline');
  const blob = await blobInTurns(picture);
  if (signal.aborted) throw new CanceledException('canceled');
  const worker = new FormWorker();
  try {
    const { form, refusal = '图片无法读取，请重新选择。' } = await new Promise<ImageFormAnswer>(
      (resolve, reject) => {
        signal.addEventListener('abort', () => reject(new CanceledException('canceled')));
        worker.onerror = ({ message }) => reject(new Error(message));
        worker.onmessage = ({ data }: MessageEvent<ImageFormAnswer>) => resolve(data);
        worker.postMessage(blob);
      },
    );
    if (!form) throw new FormatError(refusal);
    return form;
  } finally {
    worker.terminate();
  }
}
