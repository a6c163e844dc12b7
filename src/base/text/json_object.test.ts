/*
 * Expects null for whatever is no object, and for a text over 32,768 bytes: 11,000 times 年 makes
 * 33,000 in UTF-8.
 */
import { expect, test } from 'vitest';
import { decodeJsonObject } from './json_object.ts';

test.each([
  ['an object', { a: 1 }, { a: 1 }],
  ['the text of one', '{"a":1}', { a: 1 }],
  ['a list', '[1]', null],
  ['another text', '{"a":', null],
  ['a very long text', `{"a":"${'年'.repeat(11_000)}"}`, null],
  ['nothing', undefined, null],
])('reads %s', (_, value, expected) => {
  expect(decodeJsonObject(value)).toEqual(expected);
});
