const segmenter = new Intl.Segmenter('zh', { granularity: 'word' });

/** Splits a text into words: 浇花打卡 into 浇花 and 打卡. */
export function segmentsOf(text: string): readonly string[] {
  return Array.from(segmenter.segment(text), ({ segment }) => segment);
}
