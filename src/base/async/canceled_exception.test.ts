import { expect, test } from 'vitest';
import { CanceledException } from './canceled_exception.ts';

test('says its name and its message', () => {
  expect(String(new CanceledException('connection closed'))).toBe('CanceledException: connection closed');
});
