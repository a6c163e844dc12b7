const segmenter = new Intl.Segmenter('zh', { granularity: 'word' });

/** 浇花 and 打卡 of 浇花打卡. */
export function segmentsOf(text: string): readonly string[] {
  return Array.from(segmenter.segment(text), ({ segment }) => segment);
}
