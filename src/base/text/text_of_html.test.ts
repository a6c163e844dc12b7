/*
 * Expects plain lines from markup: a link's address follows its label in brackets, unless the
 * label already is that address, and cells of one table row share a line.
 */
import { expect, test } from 'vitest';
import { textOfHtml } from './text_of_html.ts';

test.each([
  [
    '<b>重要</b><br>见 <a href="https://x.cn/a?b=1&amp;c=2">附件</a>',
    '重要\n见 附件（https://x.cn/a?b=1&c=2）',
  ],
  [
    '<p>第一行</p><p>https 见 <a href="https://x.cn/a">https://x.cn/a</a></p>',
    '第一行\nhttps 见 https://x.cn/a',
  ],
  ['<html><head><style>p{}</style></head><body>王&nbsp;磊 &#128512;&#x4e00;</body></html>', '王 磊 😀一'],
  [
    '<html-blob><table><tr><th>时间</th><td><p>九点</p></td></tr><tr><th>地点</th><td>三楼</td></tr></table></html-blob>',
    '时间 九点\n地点 三楼',
  ],
  ['带&nbsp;电脑', '带 电脑'],
  // Signs that are no tags.
  ['库存<5 且 a<b && c>d', '库存<5 且 a<b && c>d'],
  ['List<String> &amp;', 'List<String> &amp;'],
])('%s reads %s', (html, text) => {
  // Without real tags the text stays as it is, even its &amp;.
  expect(textOfHtml(html)).toBe(text);
});
