/*
 * Checks on one document that finding and linking addresses agree on which ones lack a link.
 */
import { expect, test } from 'vitest';
import { autoLinkDelta, findUnlinkedUrlSpans } from './delta_links.ts';

const picture = { insert: { image: 'https://a.com/b.png' } };
const linked = { insert: 'https://b.com', attributes: { link: 'https://c.com' } };

test('finds and links the addresses that have no link', () => {
  // The picture counts 1 and the linked text 13, so this text starts at 14 and its second address
  // at 14 + 13 = 27. The first address, directly after a Chinese character, is not taken for one.
  const document = [picture, linked, { insert: ' 见www.a.com (www.a.com)', attributes: { bold: true } }];
  expect(findUnlinkedUrlSpans(document)).toEqual([{ start: 27, length: 9, url: 'https://www.a.com' }]);
  expect(autoLinkDelta(document)).toEqual([
    picture,
    linked,
    { insert: ' 见www.a.com (', attributes: { bold: true } },
    { insert: 'www.a.com', attributes: { bold: true, link: 'https://www.a.com' } },
    { insert: ')', attributes: { bold: true } },
    { insert: '\n' },
  ]);
});
