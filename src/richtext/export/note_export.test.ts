/*
 * Compares both export formats with exact strings for the same HTML, then checks that a title is
 * put above a text only where the text does not already begin with it.
 */
import { expect, test } from 'vitest';
import { composeNoteExportText, noteHtmlToExportPlainText, noteHtmlToMarkdown } from './note_export.ts';

// Each row holds the HTML, the Markdown and the plain text. In the first list row the bullet with
// a 42px margin lies one level down and does not interrupt the numbers, so the item after it is 2.
// The last bullet is at the top level and begins a new list after a blank line.
test.each([
  ['<p></p><p> </p>', '', ''],
  ['<p>Hello <strong>big </strong>world a_b*c</p>', 'Hello **big** world a\\_b\\*c', 'Hello big world a_b*c'],
  ['<h2>Plan</h2><p># x<br>&lt;b&gt;</p>', '## Plan\n\n\\# x\n\\<b>', 'Plan\n\n# x\n<b>'],
  ['<p><strong>注意：</strong>内容a<em>“b”</em></p>', '**注意：**内容a<em>“b”</em>', '注意：内容a“b”'],
  [
    '<ol><li>一</li></ol><ul><li style="margin-left:42px">二</li></ul><ol><li>三</li></ol><ul><li>四</li></ul>',
    '1. 一\n   - 二\n2. 三\n\n- 四',
    '1. 一\n   - 二\n2. 三\n\n- 四',
  ],
  [
    '<ul><li><input checked>a<br>b<ul><li></li></ul></li><li><input></li></ul>',
    '- [x] a\n  b\n  -\n- [ ]',
    '- [x] a\n  b\n  -\n- [ ]',
  ],
  [
    '<blockquote><p>a<br><br>b</p><blockquote>c</blockquote></blockquote><hr>',
    '> a\n>\n> b\n\n> > c\n\n---',
    '> a\n>\n> b\n\n> > c\n\n--------',
  ],
  [
    '<table><tr><th>A</th><th>B</th></tr><tr><td>1</td><td></td></tr></table><pre>  code  </pre>',
    '| A | B |\n| --- | --- |\n| 1 |\n\n```\n  code\n```',
    'A | B\n1\n\n  code',
  ],
  [
    '<p><a href="https://a.com/b_c">https://a.com/b_c</a> <a href="https://a.com">甲 </a>乙<img src="https://a.com/d"></p>',
    'https://a.com/b_c [甲](https://a.com) 乙![image](<https://a.com/d>)',
    'https://a.com/b_c 甲 (https://a.com) 乙https://a.com/d',
  ],
  ['<p><a href=" java\nscript:alert(1)">看</a></p>', '看', '看'],
])('exports %s', (html, markdown, text) => {
  expect(noteHtmlToMarkdown(html)).toBe(markdown);
  expect(noteHtmlToExportPlainText(html)).toBe(text);
});

// In the first row the body opens with the title as a quote, which is enough to leave the heading
// out.
test.each([
  ['Plan', '\n> Plan \n\nb', '> Plan \n\nb'],
  ['Plan', 'b', '# Plan\n\nb'],
  [' Plan ', '', '# Plan'],
  ['', 'b', 'b'],
])('the title %j stands above %j once', (title, body, text) => {
  expect(composeNoteExportText(title, body, 'markdown')).toBe(text);
  // Only the title line differs between the formats, so the expected plain text is the same
  // without the leading "# ".
  expect(composeNoteExportText(title, body, 'plainText')).toBe(text.replace(/^# /, ''));
});
