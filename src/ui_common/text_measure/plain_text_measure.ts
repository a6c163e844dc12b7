import { RevisionCounter } from '../../base/change/change_notifier.ts';
import type { TextMeasure } from './text_measure.ts';

const fullWidth =
  /[\u1100-\u115f\u2e80-\ua4cf\uac00-\ud7a3\uf900-\ufaff\ufe30-\ufe6f\uff00-\uff60\uffe0-\uffe6]|\p{Emoji_Presentation}|[\u{20000}-\u{3ffff}]/gu;

/** Measures without a page, and alike everywhere: Chinese characters are square, all others half as wide. */
export class PlainTextMeasure implements TextMeasure {
  readonly revision = new RevisionCounter();

  constructor(readonly textScale = 1) {}

  width(text: string, fontSize: number): number {
    const squares = text.match(fullWidth)?.length ?? 0;
    return ([...text].length + squares) * 0.5 * fontSize * this.textScale;
  }
}
