/*
 * Checks that usageText counts calendar days, not spans of 24 hours: accounts made 21 and 25 hours
 * ago both show one day, and one made an hour ahead counts as the first day.
 */
import { expect, test } from 'vitest';
import { usageText } from './usage_text.ts';

const noon = 1_767_225_600 - 12 * 3600;

test.each([
  [0, null],
  [noon - 3600, '今天是您使用 Corvel日历 的第 1 天'],
  // The account was made in the evening before.
  [noon - 21 * 3600, /^自2025年12月30日起，已使用 1 天$/],
  [noon + 3600, '今天是您使用 Corvel日历 的第 1 天'],
  [noon - 25 * 3600, /^自2025年12月30日起，已使用 1 天$/],
])('an account made at %i', (createdAt, text) => {
  const shown = usageText(createdAt, noon);
  if (text === null) expect(shown).toBeNull();
  else expect(shown).toMatch(text);
});
