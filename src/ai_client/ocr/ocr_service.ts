import { ServiceKey, type Services } from '../../app_state/services.ts';
import { SerialQueue } from '../../base/async/serial_queue.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import type { PickedFile } from '../../platform/files.ts';
import { RecognitionClient } from '../recognition_client.ts';
import { type ServiceNeeds, serviceNeedsOf } from '../service_finder.ts';
import { withoutPlaces } from './image_field.ts';
import { imageFormInBackground } from './image_form_in_background.ts';
import { type OcrTable, parseTableResult, tableToMarkdown } from './ocr_table.ts';
import { textOfLines, textOfWords } from './word_lines.ts';

/** Reads what pictures say. Both ways fail with a message for the user, or end at once when the signal does. */
export interface PictureReader {
  /** The text in a picture; empty when there is nothing to read. */
  recognizeText(picture: PickedFile, signal: AbortSignal): Promise<string>;
  /** The table in a picture; null when it shows none. */
  recognizeTable(picture: PickedFile, signal: AbortSignal): Promise<OcrTable | null>;
}

/** The one reader of the app. Tests provide their own. */
export const pictureReaderKey = new ServiceKey<PictureReader>('pictureReader');

export class OcrService implements PictureReader {
  private readonly client: RecognitionClient;
  /** The service does one thing at a time, and what waits there would lose its time. */
  private readonly requests = new SerialQueue();

  constructor(needs: ServiceNeeds) {
    this.client = new RecognitionClient(needs, 'ocr');
  }

  static of(services: Services): PictureReader {
    const known = services.find(pictureReaderKey);
    if (known) return known;
    const reader = new OcrService(serviceNeedsOf(services));
    services.provide(pictureReaderKey, reader);
    return reader;
  }

  async recognizeText(picture: PickedFile, signal: AbortSignal): Promise<string> {
    const form = await imageFormInBackground(picture.bytes, signal);
    /** Gives null for a way that fails: another one may still work. */
    const attempt = <T>(read: Promise<T>) =>
      read.catch((error: Error) => {
        if (signal.aborted) throw error;
        console.warn('[OcrService]', error.message);
        return null;
      });
    const table = await attempt(this.readTable(form, signal));
    if (table) return tableToMarkdown(table);
    const lines = await attempt(this.readWords('general', form, signal));
    if (lines) return textOfWords(lines);
    return textOfLines(await this.readWords('general_basic', withoutPlaces(form), signal));
  }

  async recognizeTable(picture: PickedFile, signal: AbortSignal): Promise<OcrTable | null> {
    return this.readTable(await imageFormInBackground(picture.bytes, signal), signal);
  }

  private async readTable(form: Uint8Array, signal: AbortSignal): Promise<OcrTable | null> {
    return parseTableResult(await this.ask('table', withoutPlaces(form), signal));
  }

  private async readWords(way: string, body: Uint8Array, signal: AbortSignal): Promise<readonly unknown[]> {
    const { words_result: words } = await this.ask(way, body, signal);
    return Array.isArray(words) ? words : [];
  }

  private ask(way: string, body: Uint8Array, signal: AbortSignal): Promise<JsonObject> {
    const write = (token: string) => ({
      url: `/rest/2.0/ocr/v1/${way}?access_token=${encodeURIComponent(token)}`,
      headers: { 'content-type': 'application/x-www-form-urlencoded' },
      body,
    });
    const failure = way === 'table' ? '表格识别失败' : '图片识别失败';
    return this.requests.run(() => this.client.ask(write, { signal, failure }));
  }
}
