/*
 * Checks the key a form shows: a fitting key or `none` stays, others give the kind's first preset,
 * if it has one.
 */
import { expect, test } from 'vitest';
import { shownCoverKey } from './cover_presets.ts';

test.each([
  ['birthday', 'anniversary_warm', 'birthday_blossom'],
  ['countdown', null, 'countdown_island'],
  ['countdown', 'countdown_dawn', 'countdown_dawn'],
  ['anniversary', 'none', 'none'],
  ['none', null, 'none'],
] as const)('a %s stored with the cover %s shows %s', (kind, key, shown) => {
  expect(shownCoverKey(kind, key)).toBe(shown);
});
