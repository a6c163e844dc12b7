import { expect, test } from 'vitest';
import { relativeDayWord } from './relative_day_word.ts';

test('days near today have words of their own, as far as a screen wants them', () => {
  // Without arguments the range is -1 to 2, so 前天 appears only when a caller widens it to -2; 0 to
  // 0 leaves just 今天.
  const words = (...range: number[]) => [-3, -2, -1, 0, 1, 2, 3].map(days => relativeDayWord(days, ...range));
  expect(words()).toEqual(['3天前', '2天前', '昨天', '今天', '明天', '后天', '3天后']);
  expect(words(0, 0)).toEqual(['3天前', '2天前', '1天前', '今天', '1天后', '2天后', '3天后']);
  expect(words(-2, 1)).toEqual(['3天前', '前天', '昨天', '今天', '明天', '2天后', '3天后']);
});
