/*
 * With 4, each end keeps two code units; half a 🎂 is dropped.
 */
import { expect, test } from 'vitest';
import { shortened } from './shortened.ts';

test.each([
  ['产品周会', '产品周会'],
  ['产品周会纪要', '产品…纪要'],
  ['周🎂三四五🎂', '周…🎂'],
])('%s is quoted as %s', (text, quoted) => {
  expect(shortened(text, 4)).toBe(quoted);
});
