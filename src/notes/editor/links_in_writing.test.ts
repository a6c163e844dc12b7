/*
 * Gives outdatedLinks the document before and after an edit, with the place of the edit, and
 * compares the ranges whose link should be taken away.
 */
import { expect, test } from 'vitest';
import { outdatedLinks } from './links_in_writing.ts';

const link = { link: 'https://a.cn' };
const address = { insert: 'https://a.cn', attributes: link };

// The address is 12 characters long, so 12 is right behind it and 9 lies before its dot. In the
// third case the first part still has the shortened link and the second has the link of the joined
// text, so both are returned.
test.each([
  ['written on', [address, { insert: '\n' }], [address, { insert: '/b\n' }], 12, [[0, 12]]],
  ['written into', [address], [{ insert: 'https://ab.cn', attributes: link }], 9, [[0, 13]]],
  [
    'a deleted part that was brought back',
    [{ insert: 'https://a.c', attributes: { link: 'https://a.c' } }],
    [
      { insert: 'https://a.c', attributes: { link: 'https://a.c' } },
      { insert: 'n', attributes: link },
    ],
    11,
    [
      [0, 11],
      [11, 1],
    ],
  ],
  [
    'a part in bold',
    [address],
    [
      { insert: 'https://a', attributes: link },
      { insert: '.cn', attributes: { ...link, bold: true } },
    ],
    9,
    [],
  ],
  ['text elsewhere', [{ insert: '看 ' }, address], [{ insert: '看看 ' }, address], 0, []],
  [
    'a link with a name',
    [{ insert: '官网', attributes: link }],
    [{ insert: '官网站', attributes: link }],
    2,
    [],
  ],
])('%s', (_, before, after, index, ranges) => {
  // The function does not read isByUser; its caller in the editor state checks it.
  const found = outdatedLinks({ before, after, index, isByUser: true });
  expect(found.map(range => [range.index, range.length])).toEqual(ranges);
});
