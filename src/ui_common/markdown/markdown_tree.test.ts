/*
 * Reads Markdown into trees and compares them as compact texts, so that a whole tree fits in one
 * line of a table. The last test replays an answer that grows by one character at a time.
 */
import { expect, test } from 'vitest';
import { type MarkdownNode, readMarkdown, withClosedMarks } from './markdown_tree.ts';

/** Writes a node as a text, such as `p(重要 strong(一))`. */
const shownAs = (node: MarkdownNode): string => {
  if (typeof node === 'string') return node;
  const { tag, children, address, start, align } = node;
  // Traits that are undefined drop out, so a list from 3 shows as `ol 3` and a plain one as `ol`.
  const traits = [address, start, align].filter(trait => trait !== undefined);
  return `${[tag, ...traits].join(' ')}(${children.map(shownAs).join('')})`;
};
const shown = (text: string) => readMarkdown(text).map(({ node }) => shownAs(node));

test.each([
  ['**注意：**内容\n第二行', ['p(strong(注意：)内容br()第二行)']],
  ['<img src="/1"> ![图](http://a.cn/2)', ['p(<img src="/1"> 图)']],
  ['<script>\nalert(1)\n</script>', ['p(<script>br()alert(1)br()</script>)']],
  ['[点我](javascript:alert(1))', ['p(a javascript:alert(1)(点我))']],
  ['见 https://a.cn/b，a.cn 不是', ['p(见 a https://a.cn/b(https://a.cn/b)，a.cn 不是)']],
  ['3. 一\n   - 二\n4. 三', ['ol 3(li(一ul(li(二)))li(三))']],
  [
    '|日子|花费|\n|--|--:|\n|周五<br>周六|¥180|',
    ['table(thead(tr(th(日子)th right(花费)))tbody(tr(td(周五br()周六)td right(¥180))))'],
  ],
  ['## 一\n```js\n1 < 2\n```\n> 二\n\n---', ['h2(一)', 'pre(1 < 2\n)', 'blockquote(p(二))', 'hr()']],
])('%j', (text, expected) => {
  expect(shown(text)).toEqual(expected);
});

test('of an answer that grows, nothing changes but its last block', () => {
  const text = '一 **二** 三\n\n- 四\n- **五六**\n\n|七|八|\n|--|--|\n|九|十|';
  // With no blocks yet, the first round compares two empty lists.
  let last = readMarkdown('');
  for (let end = 1; end <= text.length; end++) {
    const blocks = readMarkdown(withClosedMarks(text.slice(0, end)));
    // The last block may still change. Those before it must stay equal, since the view draws a
    // block again only when its source differs.
    expect(blocks.slice(0, last.length - 1)).toEqual(last.slice(0, -1));
    expect(blocks.map(({ node }) => shownAs(node)).join()).not.toContain('*');
    last = blocks;
  }
  expect(last).toEqual(readMarkdown(text));
});
