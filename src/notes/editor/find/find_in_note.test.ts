import { expect, test } from 'vitest';
import type { DeltaDocument } from '../../../richtext/delta/delta_document.ts';
import type { EditingSurface, TextRange } from '../surface/editing_surface.ts';
import { FindInNote, findMatches } from './find_in_note.ts';

const picture = { insert: { image: 'https://example.com/a.png' } };

// Matches may overlap, and a dot stands for itself. In the fourth case the text before the match
// takes one place, the picture one and the emoji two UTF-16 units, so the match starts at 4 and
// runs across two inserts.
test.each([
  ['aa', [{ insert: 'aaaa\n' }], [0, 1, 2]],
  ['ABC', [{ insert: 'abc Abc\n' }], [0, 4]],
  ['a.c', [{ insert: 'abc a.c\n' }], [4]],
  [
    '牛奶',
    [{ insert: '图' }, picture, { insert: '👍牛', attributes: { bold: true } }, { insert: '奶\n' }],
    [4],
  ],
  ['', [{ insert: 'a\n' }], []],
])('finds "%s" wherever it stands', (query, document, matches) => {
  expect(findMatches(document, query)).toEqual(matches);
});

/** The search asks a surface for nothing but its selection. */
function findIn(document: DeltaDocument, selection: TextRange) {
  const surface = {
    document,
    selection,
    // Stepping reads the selection back to learn which match it is on, so the range has to be
    // kept.
    select(range: TextRange) {
      surface.selection = range;
    },
    focus() {},
  };
  return { surface, find: new FindInNote(() => surface as unknown as EditingSurface) };
}

test('goes from match to match and begins again at the end', () => {
  // The matches stand at 0, 4 and 8; from the caret at 3 the first one onward is 4, hence "2 / 3".
  const { find, surface } = findIn([{ insert: '奶 茶 奶 茶 奶\n' }], { index: 3, length: 0 });
  find.open();
  find.search('奶');
  const texts = [find.statusText];
  for (const isBackward of [false, false, true]) {
    find.step(isBackward);
    texts.push(find.statusText);
  }
  expect(texts).toEqual(['2 / 3', '3 / 3', '1 / 3', '3 / 3']);
  expect(surface.selection).toEqual({ index: 8, length: 1 });

  // Without a jump, run counts the matches but leaves the caret where it is.
  surface.selection = { index: 5, length: 0 };
  find.run();
  expect([find.statusText, surface.selection.index]).toEqual(['共 3 项', 5]);
  find.search('酒');
  expect(find.statusText).toBe('无匹配');
});

test('begins with the selected words, if they are few and on one line', () => {
  // The third range takes in the last long character, the line break and the short one.
  const text = `${'长'.repeat(257)}\n短\n`;
  const queries = [
    { index: 0, length: 256 },
    { index: 0, length: 257 },
    { index: 256, length: 3 },
  ].map(selection => {
    const { find } = findIn([{ insert: text }], selection);
    find.open();
    return find.query.length;
  });
  expect(queries).toEqual([256, 0, 0]);
});
