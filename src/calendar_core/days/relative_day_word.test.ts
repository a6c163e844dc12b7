import { expect, test } from 'vitest';
import { relativeDayWord } from './relative_day_word.ts';

test('near days have words of their own, which a screen may choose', () => {
  const words = (...own: Parameters<typeof relativeDayWord>[1][]) =>
    [-3, -2, -1, 0, 1, 2, 3].map(days => relativeDayWord(days, ...own));
  expect(words()).toEqual(['3天前', '2天前', '昨天', '今天', '明天', '后天', '3天后']);
  expect(words({ 0: '今天' })).toEqual(['3天前', '2天前', '1天前', '今天', '1天后', '2天后', '3天后']);
});
