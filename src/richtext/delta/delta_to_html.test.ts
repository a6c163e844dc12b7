/*
 * Compares the HTML that `deltaToNoteHtml` writes with exact strings, one test a row. The rows
 * cover empty and unfinished lines, line styles, changes of list, the order in which marks nest,
 * and attribute values that must not reach the markup.
 */
import { expect, test } from 'vitest';
import type { DeltaDocument } from './delta_document.ts';
import { deltaToNoteHtml } from './delta_to_html.ts';

/**
 * A row holds the test title, the document and the string expected, so even another order of
 * styles fails it. Indent 2 gives 84px because a level is 42px wide. The list row ends in
 * `<p></p>`: its last bullet has no text and directly follows the break of the ordered item, so it
 * is written as a plain line.
 */
const cases: readonly (readonly [string, DeltaDocument, string])[] = [
  ['nothing', [], ''],
  ['an empty note', [{ insert: '\n' }], '<p></p>'],
  ['a last line without an end', [{ insert: 'a\n\nb' }], '<p>a</p><p></p><p>b</p>'],
  [
    'a heading, and a line that is set off',
    [
      { insert: 'a' },
      { insert: '\n', attributes: { header: 1 } },
      { insert: '"b"' },
      { insert: '\n', attributes: { align: 'center', indent: 2 } },
    ],
    '<h1>a</h1><p style="text-align:center;margin-left:84px">&quot;b&quot;</p>',
  ],
  [
    'lists, one after the other',
    [
      { insert: 'a' },
      { insert: '\n', attributes: { list: 'bullet' } },
      { insert: 'b' },
      { insert: '\n', attributes: { list: 'ordered', indent: 9 } },
      { insert: '\n', attributes: { list: 'bullet' } },
    ],
    '<ul><li>a</li></ul><ol><li>b</li></ol><p></p>',
  ],
  [
    'marks within marks',
    [
      {
        insert: 'a',
        attributes: { link: ' https://a.com ', bold: true, italic: true, size: 18, color: '#F00' },
      },
      { insert: '\n' },
    ],
    '<p><span style="font-size:18px;color:#F00"><strong><em><a href="https://a.com">a</a></em></strong></span></p>',
  ],
  [
    'only pictures from the web',
    [{ insert: { image: 'file:///a.png' } }, { insert: { image: 'https://a.com/b.png' } }, { insert: '\n' }],
    '<p><img src="https:&#47;&#47;a.com&#47;b.png" alt=""></p>',
  ],
  [
    'no markup out of attributes',
    [
      {
        insert: 'a',
        attributes: {
          color: '#"><img src=x onerror=alert(1)>',
          font: 'x;}',
          size: '"><b>',
          link: 'java\nscript:alert(1)',
        },
      },
      { insert: '\n', attributes: { align: '"><b>', header: '1><script>' } },
    ],
    '<p>a</p>',
  ],
];

test.each(cases)('writes %s', (_, document, html) => {
  expect(deltaToNoteHtml(document)).toBe(html);
});
