/*
 * Runs readPasted on one kind of clipboard content per row and compares the joined text and the
 * message. A row names only the fields that matter to it.
 */
import { expect, test } from 'vitest';
import { readPasted } from './pasted_document.ts';

/**
 * Each row is spread over this empty clipboard, so a row without ownCopy or html reaches the later
 * branches of readPasted.
 */
const nothing = { text: '', html: '', hasImage: false, styles: {}, ownCopy: null };
const noPictures = '暂不支持粘贴本地图片，请使用网络图片';

test.each([
  ['a word of a page joins its line', { html: '<b style="color:red">词</b>' }, '词', undefined],
  ['paragraphs keep their last break', { html: '<p>一</p><p>二</p>' }, '一\n二\n', undefined],
  [
    'cells of a spreadsheet',
    { html: '<table><tr><td>甲<td>乙</table>', hasImage: true },
    '甲 | 乙',
    undefined,
  ],
  ['a page with a local picture', { html: '<p>图<img src="file:///a.png"></p>' }, '图', noPictures],
  ['a screenshot', { hasImage: true }, null, noPictures],
  ['plain text', { text: '# 一行\r\n二行' }, '# 一行\n二行', undefined],
  ['Markdown', { text: '- [x] 买菜' }, '[x] 买菜\n', '已按 Markdown 导入，正在自动保存'],
  [
    'a copy from a note',
    { text: '标题', html: '<p>标题</p>', ownCopy: [{ insert: '标题' }] },
    '标题',
    undefined,
  ],
])('%s', async (_, pasted, text, message) => {
  const read = await readPasted({ ...nothing, ...pasted });
  // A missing document stays null instead of turning into '', which keeps the screenshot row apart
  // from an empty text.
  expect(read.document?.map(({ insert }) => insert).join('') ?? null).toBe(text);
  expect(read.message).toBe(message);
});
