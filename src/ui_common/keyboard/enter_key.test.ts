import { expect, test } from 'vitest';
import { isEnter } from './enter_key.ts';

test.each([
  ['Enter', false, true],
  ['Enter', true, false],
  ['a', false, false],
])('%s while composing %s', (key, isComposing, expected) => {
  expect(isEnter({ key, nativeEvent: { isComposing } })).toBe(expected);
});
