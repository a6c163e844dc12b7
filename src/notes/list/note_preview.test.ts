/*
 * Checks that previews leave out what the title already says, and that search excerpts surround
 * the match but stay hidden for locked notes.
 */
import { expect, test } from 'vitest';
import { foundInText, notePreviewText, shownPreview } from './note_preview.ts';

/**
 * Fifty characters is the length at which the titles in these cases are cut.
 */
const fifty = '一'.repeat(50);
const cutBeforeEmoji = `${'二'.repeat(49)}😀`;

test.each([
  ['the first line', '周会', '周会\r\n\r\n 结论', '结论'],
  ['all of the text', '周会', '周会', ''],
  ['another title', '别的', '周会\n结论', '周会\n结论'],
  ['a first line that was cut', `${fifty}...`, `${fifty}还有`, '还有'],
  ['the same with an ellipsis', `${fifty}…`, `${fifty}还有\n完`, '还有\n完'],
  ['a line that was cut before an emoji', `${'二'.repeat(49)}...`, `${cutBeforeEmoji}完`, '😀完'],
])('a preview does not say the title again: %s', (_, title, plainText, preview) => {
  expect(notePreviewText({ title, plainText })).toBe(preview);
});

test('a preview shows where something was found, unless the note is locked', () => {
  const note = {
    title: '旅行',
    plainText: `旅行\n${'远'.repeat(200)}西湖${'近'.repeat(200)}`,
    isLock: false,
  };
  expect(shownPreview(note, '')).toBe(`${'远'.repeat(100)}...`);
  // The excerpt keeps 100 characters: 8 before the match, 2 of the match and 90 after it.
  expect(shownPreview(note, '西湖')).toMatch(/^…远{8}西湖近{90}\.\.\.$/);
  // An emoji takes two UTF-16 units: 1 + 49 × 2 = 99, and a fiftieth would be split at 100.
  expect(shownPreview({ title: '', plainText: `x${'😀'.repeat(60)}` }, '')).toBe(`x${'😀'.repeat(49)}...`);
  expect(foundInText(note, '西湖')).toContain('西湖');
  expect(foundInText({ ...note, isLock: true }, '西湖')).toBeNull();
});
