import { ServiceKey } from '../../app_state/services.ts';
import type { RevisionCounter } from '../../base/change/change_notifier.ts';

/**
 * Tells how wide texts will be, for what is laid out by numbers. Answers are kept: asking again costs next to
 * nothing.
 */
export interface TextMeasure {
  /**
   * The width of the text in one line, in pixels. `fontSize` is that of the design, which the user's own text size
   * makes larger, as `rem` does: 14 is `0.875rem`.
   */
  width(text: string, fontSize: number, fontWeight?: number): number;
  /** The user's own text size: 1 as browsers come, 2 for twice as large. */
  readonly textScale: number;
  /** Counts up when earlier answers no longer hold: a font has arrived, or the text size is another. */
  readonly revision: RevisionCounter;
}

export const textMeasureKey = new ServiceKey<TextMeasure>('textMeasure');
