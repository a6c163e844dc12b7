import { expect, test } from 'vitest';
import { harmlessAddress } from './links.ts';

test.each([
  ['https://example.com/a b?q=$(id)', 'https://example.com/a%20b?q=$(id)'],
  ['mailto:a@example.com', 'mailto:a@example.com'],
  ['tel:10086', 'tel:10086'],
  ['HTTP://example.com', 'http://example.com/'],
  ['file:///etc/passwd', null],
  ['javascript:alert(1)', null],
  ['--help', null],
  ['example.com', null],
])('%s', (address, opened) => {
  expect(harmlessAddress(address)).toBe(opened);
});
