/*
 * Checks how stored note HTML is read into a document and when a note counts as damaged. Each row
 * of the table must give the listed operations and also count as whole, so untidy markup alone
 * raises no alarm. Two more tests flip single bits in a note and sanitize a draft full of unusable
 * operations.
 */
import { expect, test } from 'vitest';
import { type DeltaDocument, sanitizeNoteDelta } from './delta_document.ts';
import { isWholeNoteHtml, noteHtmlToDelta } from './html_to_delta.ts';
import { noteHtmlToPlainText } from './html_to_text.ts';

const bullet = { insert: '\n', attributes: { list: 'bullet' } };

/**
 * Some numbers in the rows: 21px is half a level of 42px and rounds up to indent 1, 400px lies
 * beyond eight levels (336px) and gives none, and 12pt becomes 16 pixels. `<p><br></p>` gives two
 * breaks, one for the `br` and one for the end of the paragraph. In the last row the link is added
 * to the bare address, without the full stop behind it.
 */
const cases: readonly (readonly [string, DeltaDocument])[] = [
  ['', []],
  ['<p></p>', [{ insert: '\n' }]],
  ['<p>a<br>b</p><p><br></p>', [{ insert: 'a\nb\n\n\n' }]],
  [
    '<div> <p><strong>Hello</strong> <em>world</em></p> </div>',
    [
      { insert: 'Hello', attributes: { bold: true } },
      { insert: ' ' },
      { insert: 'world', attributes: { italic: true } },
      { insert: '\n' },
    ],
  ],
  ['<ul>\n<li>a<br></li> <li><p>b</p></li></ul>', [{ insert: 'a' }, bullet, { insert: 'b\n' }, bullet]],
  ['<h4>a</h4><h5>b</h5>', [{ insert: 'a\nb\n' }]],
  ['<p>1 < 2 &copy; &#x41;&#xD800;&NBSP;</p>', [{ insert: '1 < 2 &copy; A&#xD800;&NBSP;\n' }]],
  ['a<script>if (a<b) "<p>"</script><style>p {}</style>b<!-- c', [{ insert: 'ab\n' }]],
  [
    '<p class="ql-align-right ql-indent-3">a</p><p style="margin-left:21px">b</p><p style="margin-left:400px">c</p>',
    [
      { insert: 'a' },
      { insert: '\n', attributes: { align: 'right', indent: 3 } },
      { insert: 'b' },
      { insert: '\n', attributes: { indent: 1 } },
      { insert: 'c\n' },
    ],
  ],
  [
    '<span style="font-size:12pt;color:red;font-family:\'A B\', serif;text-decoration:underline;text-decoration:line-through">a</span>',
    [{ insert: 'a', attributes: { font: 'A B', size: 16, underline: true, strike: true } }, { insert: '\n' }],
  ],
  [
    '<img src="file:///a.png"><img src=https://a.com/b>',
    [{ insert: { image: 'https://a.com/b' } }, { insert: '\n' }],
  ],
  [
    '<a href="/x">a</a><a href="javascript:alert(1)">b</a> www.a.com。',
    [
      { insert: 'a', attributes: { link: '/x' } },
      { insert: 'b ' },
      { insert: 'www.a.com', attributes: { link: 'https://www.a.com' } },
      { insert: '。\n' },
    ],
  ],
];

test.each(cases)('reads %s', (html, document) => {
  expect(noteHtmlToDelta(html)).toEqual(document);
  expect(isWholeNoteHtml(html)).toBe(true);
});

test('a wrong letter in the markup hides no words without a sign of it', () => {
  const html =
    '<p><a href="https://a.com/x">link</a> more</p><p style="text-align:center"><strong>words</strong></p>';
  // Each round differs from the note in one bit of one letter, tried at every place with seven
  // bits.
  for (let place = 0; place < html.length; place++) {
    for (const bit of [1, 2, 4, 8, 16, 32, 64]) {
      const letter = String.fromCharCode(html.charCodeAt(place) ^ bit);
      const damaged = html.slice(0, place) + letter + html.slice(place + 1);
      // The undamaged text has 15 characters, so a version counts as shorter from 13 down; the
      // loss of a single character is let pass.
      const isShorter = noteHtmlToPlainText(damaged).trim().length < 'link more\nwords'.length - 1;
      // Lost text is allowed only where the note is reported as not whole. The damaged HTML is the
      // message, to show which flip failed.
      expect(isShorter && isWholeNoteHtml(damaged), damaged).toBe(false);
    }
  }
});

test('a stored draft gives only what a note can hold', () => {
  const draft: unknown[] = [
    null,
    { delete: 3 },
    { insert: { video: 'https://a.com' } },
    { insert: { image: ' https://a.com/b ' }, attributes: { 'image-alt': '', width: 9 } },
    { insert: 'a', attributes: { size: 300, indent: 1.5, color: 'red', list: 'checked', bold: null } },
  ];
  // The first three entries hold nothing a note can keep and vanish. The address of the picture is
  // trimmed, both inserts lose their attributes, and a break is added to end the last line.
  expect(sanitizeNoteDelta(draft)).toEqual([{ insert: { image: 'https://a.com/b' } }, { insert: 'a\n' }]);
});
