/*
 * Pins down the exact note HTML that pasted pages, rewritten notes, Markdown and plain text turn
 * into. Tables of cases pair an input with its expected result, so a change in spacing, attribute
 * order or escaping fails here. Where only the meaning must survive, both sides go through
 * noteHtmlToDelta and the deltas are compared. The last cases feed long malformed input through
 * the converters and the delta reader.
 */
import { expect, test } from 'vitest';
import { noteHtmlToDelta } from '../delta/html_to_delta.ts';
import { foreignHtmlToNoteHtml, htmlHasNonWebImage } from './foreign_html.ts';
import { markdownToNoteHtml, plainTextToNoteHtml } from './markdown_to_note_html.ts';

// Each row holds a label for the title, the pasted HTML and the expected note. In the spreadsheet,
// the empty middle cell leaves two blanks between its bars, so 90 stays in the third column, while
// the hidden row and the row without text give no line.
test.each([
  [
    'a spreadsheet',
    '<html><head><style><!-- td {color:red} --></style></head><body><!--StartFragment--><table><col><tr><td>姓名</td><td>语文</td><td>数学</td></tr>\n<tr><td style="color:red">张三</td><td></td><td>90</td></tr><tr style="display: none"><td>藏</td><td>1</td></tr><tr><td></td></tr></table></body></html>',
    '<p>姓名 | 语文 | 数学</p><p>张三 |  | 90</p>',
  ],
  [
    'a text document',
    '<b style="font-weight:normal"><p><span style="font-size:11pt;color:#f00;font-weight:700">粗</span><span>\n细 </span></p><br><ul><li><p>一</p></li><ul><li><p>二</p></li></ul></ul><ol><li>a<ol><li>b</li></ol></li><li>c</li></ol></b>',
    '<p><span style="color:#f00;font-size:11pt"><strong>粗</strong></span> 细</p><p></p><ul><li>一</li><li style="margin-left:42px">二</li></ul><ol><li>a</li><li style="margin-left:42px">b</li><li>c</li></ol>',
  ],
  [
    'a web page',
    '<div>看 <b>这<b>个</b>里</b><span style="color: rgb(255, 0, 10)">红</span>：<a href="https://a.com">链接</a> <a href="javascript:x()">坏</a></div><script>"<p>"</script><h2 onclick="x()">标题</h2><p hidden>藏</p>',
    '<p>看 <strong>这个里</strong><span style="color:#ff000a">红</span>：<a href="https://a.com">链接</a> 坏</p><p><strong><span style="font-size:19px">标题</span></strong></p>',
  ],
  [
    'pictures',
    '<img src="file:///a.png"><img src="https://a.com/1.gif" width="1" height="1"><img src="https://a.com/b" alt="图">',
    '<p><img src="https:&#47;&#47;a.com&#47;b" alt="图"></p>',
  ],
  [
    'code',
    '<div style="white-space: pre;"><div><span>if a:</span></div><div>  return b</div><br></div><pre>\n x\n\ny z</pre>',
    '<p>if a:</p><p>&nbsp; return b</p><p></p><p>&nbsp;x</p><p></p><p>y z</p>',
  ],
  [
    'a page laid out by a table',
    '<table><tr><td><h1></h1><ul><li>甲</li></ul></td><td><p>乙</p><p>丙</p></td></tr></table>',
    '<ul><li>甲</li></ul><p>乙</p><p>丙</p>',
  ],
  [
    'a card that is one link',
    '<a href="https://a.com"><h3><div>标题</div></h3><div style="font-weight:700">粗<p style="font-weight:400">细</p></div> </a>',
    '<p><strong><span style="font-size:17px"><a href="https://a.com">标题</a></span></strong></p><p><strong><a href="https://a.com">粗</a></strong></p><p><a href="https://a.com">细</a></p>',
  ],
])('pastes %s', (_, html, note) => {
  expect(foreignHtmlToNoteHtml(html, 'page')).toBe(note);
});

test('what was copied from a note, or rewritten by the assistant, looks as it did', () => {
  const note =
    '<p style="text-align:center"><span style="font-size:24px;color:#ff0000;background-color:#ffeb3b"><strong>红</strong></span></p>' +
    '<ol><li>一</li><li style="margin-left:42px">二</li></ol>';
  // An answer keeps its style attributes as written, so the very same string comes back.
  expect(foreignHtmlToNoteHtml(note, 'answer')).toBe(note);
  // A page has its styles picked out and written in a fixed order, colour before size. The string
  // therefore differs from the note, and only the deltas can be equal.
  expect(noteHtmlToDelta(foreignHtmlToNoteHtml(note, 'page'))).toEqual(noteHtmlToDelta(note));
  // The heading's alignment moves to the paragraph, and its level turns into a size, 22 pixels for
  // the first.
  expect(foreignHtmlToNoteHtml('<h1 style="text-align:center">题</h1>', 'page')).toBe(
    '<p style="text-align:center"><strong><span style="font-size:22px">题</span></strong></p>',
  );
});

// Named colours come out as hexadecimal digits. The background shorthand stands in for a missing
// background-color, but only if its whole value is a colour: "yellow" passes, "url(a.png)" is
// dropped.
test.each([
  ['color:red', 'color:#ff0000'],
  ['background:yellow;mso-highlight:yellow', 'background-color:#ffff00'],
  ['color:Navy;background:url(a.png)', 'color:#000080'],
])('words that somebody has given %s keep it', (style, kept) => {
  expect(foreignHtmlToNoteHtml(`<span style="${style}">字</span>`, 'page')).toBe(
    `<p><span style="${kept}">字</span></p>`,
  );
});

// Nothing is left of these styles, so the span goes as well. Near-black and near-white count as no
// choice: rgb(32, 33, 36) is #202124, each pair of digits starting with 0 to 3. Colours that are
// not opaque or cannot be parsed are dropped too. In the last row the stroke width alone discards
// the whole style, even the font size.
test.each([
  'color:windowtext;background:white',
  'color:black;background:none',
  'color:#00000099',
  'background:#ffffff none repeat scroll 0% 0%',
  'color:#000000;background-color:#ffffff',
  'color:#333;background-color:transparent;font-family:Arial',
  'color:#FFF',
  'color:rgb(32, 33, 36);font-size:18px;-webkit-text-stroke-width:0px',
])('words that somebody has only copied with %s look like the note', style => {
  expect(foreignHtmlToNoteHtml(`<span style="${style}">字</span>`, 'page')).toBe('<p>字</p>');
});

test('tells of pictures that are not from the web', () => {
  expect(htmlHasNonWebImage('<p><img src="https://a.com/b"></p>')).toBe(false);
  // One such picture is enough, also inside another element and beside one from the web. A picture
  // without an address counts.
  expect(htmlHasNonWebImage('<p><img src="https://a.com/b"><b><img></b></p>')).toBe(true);
});

// Links end up as text, with the address in brackets unless the label already says it.
// Strikethrough loses its mark, and code keeps its backquotes. A line break survives in a
// paragraph but becomes a blank in a list item, which has to stay one line. The nested item is
// indented by one indentWidth, 42 pixels.
test.each([
  [' \r\n', '<p><br></p>'],
  ['# 一\n##### 二', '<h1>一</h1><h3>二</h3>'],
  ['**注意：**内容 :smile: ~~旧~~ `a*b`', '<p><strong>注意：</strong>内容 😄 旧 `a*b`</p>'],
  ['[会](http:a) <a@b.com> http:b', '<p>会 (http:a) a@b.com http:b</p>'],
  [
    '1. [X] 一\n   1. [ ] 二\n2. 三',
    '<ol><li>[x] 一</li><li style="margin-left:42px">[ ] 二</li><li>三</li></ol>',
  ],
  ['第一行  \n第二行\\\n第三行', '<p>第一行<br>第二行<br>第三行</p>'],
  ['- a  \n  续', '<ul><li>a 续</li></ul>'],
  ['> 一\n> 二\n>\n> > 三', '<p>&gt; 一\n&gt; 二</p><p>&gt; &gt; 三</p>'],
  ['|a|b|\n|-|-|\n|1|2|\n\n---', '<p>a | b</p><p>1 | 2</p><p>────────</p>'],
])('imports the Markdown %j', (markdown, note) => {
  expect(markdownToNoteHtml(markdown)).toBe(note);
});

// A single line break stays within its paragraph, while a run of empty ones starts just one new
// paragraph. Blank input still gives a paragraph, holding a line break.
test('plain text has a paragraph for each part', () => {
  expect(plainTextToNoteHtml('a\r\n<b>\n\n\n c \n')).toBe('<p>a<br>&lt;b&gt;</p><p>c</p>');
  expect(plainTextToNoteHtml('\n ')).toBe('<p><br></p>');
});

test.each(['<div>a', '<h1>', '<h1 ', '<a b="', '<', '</p>', '<table><tr><td>', '> ', '**a*', '[a](', '&'])(
  'a flood of %j neither throws nor hangs',
  piece => {
    // With 30,000 copies, work that grows with the square of the length would show. The unclosed
    // div also nests far beyond the 512 levels of parseHtml, which then falls back to replacing
    // tags with line breaks.
    const flood = piece.repeat(30_000);
    expect(noteHtmlToDelta(foreignHtmlToNoteHtml(flood, 'page'))).toBeDefined();
    expect(noteHtmlToDelta(markdownToNoteHtml(flood))).toBeDefined();
    // No converter stands in front here, so the delta reader has to cope with the malformed text
    // itself.
    expect(noteHtmlToDelta(flood)).toBeDefined();
  },
);
