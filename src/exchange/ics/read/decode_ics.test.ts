import { expect, test } from 'vitest';
import { charsetFromContentType, decodeIcsBytes } from './decode_ics.ts';

const utf8 = (text: string) => new TextEncoder().encode(text);
const singleBytes = (text: string) => Uint8Array.from(text, character => character.charCodeAt(0));
const gbk = Uint8Array.of(0xb8, 0xdf, 0xca, 0xfd);
const [first = 0, ...rest] = utf8('高数');

test.each([
  ['UTF-8', utf8('高数'), '高数'],
  ['GBK', gbk, '高数'],
  ['UTF-8, folded inside a character', Uint8Array.of(first, 13, 10, 32, ...rest), '高数'],
  ['neither', singleBytes('gå hem'), 'gå hem'],
])('a file in %s', (_, bytes, text) => {
  expect(decodeIcsBytes(bytes)).toBe(text);
});

test.each([
  ['text/calendar; charset=UTF-8', singleBytes('för'), 'f\ufffdr'],
  ['text/calendar; charset="gb2312"', gbk, '高数'],
  ['text/calendar', utf8('高数'), '高数'],
  ['text/calendar; charset=iso-8859-1', singleBytes('för'), 'för'],
  ['text/calendar', utf8('café'), 'café'],
  // This text was taken for single bytes once already.
  [null, utf8(String.fromCharCode(...utf8('高数课'))), '高数课'],
])('a feed with the type %s', (contentType, bytes, text) => {
  expect(decodeIcsBytes(bytes, charsetFromContentType(contentType))).toBe(text);
});
