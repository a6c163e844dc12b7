/*
 * Runs fitTitle on titles with fixed line widths, first-line indents and line counts. One string
 * per case shows where lines break and whether dots follow.
 */
import { expect, test } from 'vitest';
import { PlainTextMeasure } from '../../ui_common/text_measure/plain_text_measure.ts';
import { fitTitle } from './fit_title.ts';

const measure = new PlainTextMeasure();
const widthOf = (text: string) => measure.width(text, 10);

// The indent narrows the first line only: at width 40 and indent 15, two characters fit there and
// four in the next line.
test.each([
  ['what fits stays whole', '聚餐', 20, 0, 1, '聚餐'],
  ['a few characters are worth more than dots', '和爸妈赏月', 40, 0, 1, '和爸妈赏'],
  ['dots where there is room', '和爸妈赏月吃饭', 60, 0, 1, '和爸妈赏月…'],
  ['beside an icon', '和爸妈赏月吃饭', 60, 15, 1, '和爸妈赏…'],
  ['over several lines', '和爸妈赏月吃饭', 40, 15, 2, '和爸\n妈赏月吃'],
  ['dots in the last line only', '与市场、销售、客服一起讨论', 60, 0, 2, '与市场、销售\n、客服一起…'],
  ['without a space where a line begins', 'Spring 计划', 30, 0, 2, 'Spring\n计划'],
  ['words stay whole where there is room', '更新单词 Anki 卡片', 60, 0, 2, '更新单词\nAnki 卡片'],
  ['never within a character', '👨‍👩‍👧👨‍👩‍👧', 65, 0, 1, '👨‍👩‍👧…'],
])('%s', (_, title, width, indent, lineCount, shown) => {
  expect(fitTitle(title, { width, indent, widthOf }, lineCount)).toBe(shown);
});
