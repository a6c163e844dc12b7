import { expect, test } from 'vitest';
import { noteHtmlToDelta } from '../delta/html_to_delta.ts';
import { foreignHtmlToNoteHtml, htmlHasNonWebImage } from './foreign_html.ts';
import { markdownToNoteHtml, plainTextToNoteHtml } from './markdown_to_note_html.ts';

test.each([
  [
    'a spreadsheet',
    '<html><head><style><!-- td {color:red} --></style></head><body><!--StartFragment--><table><col><tr><td>姓名</td><td>语文</td><td>数学</td></tr>\n<tr><td style="color:red">张三</td><td></td><td>90</td></tr><tr style="display: none"><td>藏</td><td>1</td></tr><tr><td></td></tr></table></body></html>',
    '<p>姓名 | 语文 | 数学</p><p>张三 |  | 90</p>',
  ],
  [
    'a text document',
    '<b style="font-weight:normal"><p><span style="font-size:11pt;color:#f00;font-weight:700">粗</span><span>\n细 </span></p><br><ul><li><p>一</p></li><ul><li><p>二</p></li></ul></ul><ol><li>a<ol><li>b</li></ol></li><li>c</li></ol></b>',
    '<p><strong>粗</strong> 细</p><p></p><ul><li>一</li><li style="margin-left:42px">二</li></ul><ol><li>a</li><li style="margin-left:42px">b</li><li>c</li></ol>',
  ],
  [
    'a web page',
    '<div>看 <b>这<b>个</b>里</b>：<a href="https://a.com">链接</a> <a href="javascript:x()">坏</a></div><script>"<p>"</script><h2 onclick="x()">标题</h2><p hidden>藏</p>',
    '<p>看 <strong>这个里</strong>：<a href="https://a.com">链接</a> 坏</p><p><strong><span style="font-size:19px">标题</span></strong></p>',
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

test('an answer of the assistant keeps the colours of the note', () => {
  const note = '<p style="text-align:center"><span style="color:#FF0000"><strong>红</strong></span></p>';
  expect(foreignHtmlToNoteHtml(note, 'answer')).toBe(note);
  expect(foreignHtmlToNoteHtml(note, 'page')).toBe('<p><strong>红</strong></p>');
});

test('tells of pictures that are not from the web', () => {
  expect(htmlHasNonWebImage('<p><img src="https://a.com/b"></p>')).toBe(false);
  expect(htmlHasNonWebImage('<p><img src="https://a.com/b"><b><img></b></p>')).toBe(true);
});

test.each([
  [' \r\n', '<p><br></p>'],
  ['# 一\n##### 二', '<h1>一</h1><h3>二</h3>'],
  ['**注意：**内容 :smile: ~~旧~~ `a*b`', '<p><strong>注意：</strong>内容 😄 旧 `a*b`</p>'],
  ['[会](http:a) <a@b.com> http:b', '<p>会 (http:a) a@b.com http:b</p>'],
  [
    '1. [X] 一\n   1. [ ] 二\n2. 三',
    '<ol><li>[x] 一</li><li style="margin-left:42px">[ ] 二</li><li>三</li></ol>',
  ],
  ['> 一\n> 二\n>\n> > 三', '<p>&gt; 一\n&gt; 二</p><p>&gt; &gt; 三</p>'],
  ['|a|b|\n|-|-|\n|1|2|\n\n---', '<p>a | b</p><p>1 | 2</p><p>────────</p>'],
])('imports the Markdown %j', (markdown, note) => {
  expect(markdownToNoteHtml(markdown)).toBe(note);
});

test('plain text has a paragraph for each part', () => {
  expect(plainTextToNoteHtml('a\r\n<b>\n\n\n c \n')).toBe('<p>a<br>&lt;b&gt;</p><p>c</p>');
  expect(plainTextToNoteHtml('\n ')).toBe('<p><br></p>');
});

test.each(['<div>a', '<h1>', '<h1 ', '<a b="', '<', '</p>', '<table><tr><td>', '> ', '**a*', '[a](', '&'])(
  'a flood of %j neither throws nor hangs',
  piece => {
    const flood = piece.repeat(30_000);
    expect(noteHtmlToDelta(foreignHtmlToNoteHtml(flood, 'page'))).toBeDefined();
    expect(noteHtmlToDelta(markdownToNoteHtml(flood))).toBeDefined();
    expect(noteHtmlToDelta(flood)).toBeDefined();
  },
);
