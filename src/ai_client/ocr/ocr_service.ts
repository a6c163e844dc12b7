import { ServiceKey, type Services } from '../../app_state/services.ts';
import type { PickedFile } from '../../platform/files.ts';

/** Rows of equal length. A cell that spans several has its text in each place. */
export type OcrTable = readonly (readonly string[])[];

/** Reads what pictures say. Both ways fail with a message for the user, or end at once when the signal does. */
export interface PictureReader {
  /** Empty when there is nothing to read. */
  recognizeText(picture: PickedFile, signal: AbortSignal): Promise<string>;
  /** Null when it shows no table. */
  recognizeTable(picture: PickedFile, signal: AbortSignal): Promise<OcrTable | null>;
}

/** In place of the real one. */
export const pictureReaderKey = new ServiceKey<PictureReader>('pictureReader');

export class OcrService implements PictureReader {
  static of(services: Services): PictureReader {
    return services.find(pictureReaderKey) ?? new OcrService();
  }

  async recognizeText(): Promise<string> {
    throw new Error('Pictures are not read yet');
  }

  async recognizeTable(): Promise<OcrTable | null> {
    throw new Error('Pictures are not read yet');
  }
}
