/*
 * Checks how the HTML of a note becomes the blocks of a card, by writing each block as a short
 * string and comparing lists of these.
 */
import { expect, test } from 'vitest';
import { blocksFromNoteHtml, type CardBlock, withoutTitle } from './card_blocks.ts';

/**
 * The number follows the kind without a space and is left out when it is 0, as it is for every
 * kind but ordered.
 */
function show(block: CardBlock): string {
  if (block.kind === 'image') return block.address;
  const text = block.runs.map(run => (run.isBold ? `*${run.text}*` : run.text)).join('');
  return `${'>'.repeat(block.level)}${block.kind}${block.number || ''} ${text}`;
}

// An empty paragraph between two lists restarts the count. A bullet one level deeper does not: the
// numbers go from [1] to [1, 0], so the next item on level 0 is 2.
test.each([
  [
    '<h1>周会</h1><p>一<strong>二</strong></p><h4>三</h4>',
    ['heading1 周会', 'paragraph 一*二*', 'paragraph 三'],
  ],
  [
    '<ol><li>一</li><li>二</li></ol><p></p><ol><li>三</li></ol><ul><li>四</li></ul>',
    ['ordered1 一', 'ordered2 二', 'ordered1 三', 'bullet 四'],
  ],
  [
    '<ol><li>一</li></ol><ul><li style="margin-left:42px">点</li></ul><ol><li>二</li><li style="margin-left:42px">甲</li>' +
      '<li style="margin-left:42px">乙</li><li>三</li><li style="margin-left:42px">丙</li></ol>',
    [
      'ordered1 一',
      '>bullet 点',
      'ordered2 二',
      '>ordered1 甲',
      '>ordered2 乙',
      'ordered3 三',
      '>ordered1 丙',
    ],
  ],
  ['<p>前<img src="https://a.cn/b.png">后</p>', ['paragraph 前', 'https://a.cn/b.png', 'paragraph 后']],
  ['<p><img src="file:///etc/passwd"></p>', []],
  ['', []],
])('what stands on the card of %s', (html, blocks) => {
  expect(blocksFromNoteHtml(html).map(show)).toEqual(blocks);
});

test('the title is said once', () => {
  const blocks = blocksFromNoteHtml('<h1> Plan A </h1><p>plan a</p>');
  expect(withoutTitle(blocks, 'plan A').map(show)).toEqual(['paragraph plan a']);
  // Without a match the very same array comes back, not a copy.
  expect(withoutTitle(blocks, '别的')).toBe(blocks);
});
