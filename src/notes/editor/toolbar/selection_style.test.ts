/*
 * Pins how the raw attributes of a selection are read for the toolbar: a size or colour that
 * cannot be read gives '14' or null instead of an error.
 */
import { expect, test } from 'vitest';
import { fontSizeLabel, isAttributeActive, readSelectionColour } from './selection_style.ts';

test.each([
  [16, '16'],
  ['16px', '16'],
  ['huge', '14'],
  [15.5, '14'],
  [undefined, '14'],
  [[12, 18], '14'],
])('size %j reads %s', (size, label) => {
  expect(fontSizeLabel({ size })).toBe(label);
});

// Six digits get ff in front as alpha, so ff0000 reads as 0xffff0000. Only the first # is dropped,
// hence null for ##FF0000.
test.each([
  ['#FF0000', 0xffff0000],
  ['ff0000', 0xffff0000],
  ['#80FF0000', 0x80ff0000],
  ['##FF0000', null],
  ['red', null],
  [undefined, null],
])('colour %s', (color, read) => {
  expect(readSelectionColour({ color }, 'color')).toBe(read);
});

test('one kind of list at a time is active', () => {
  const styles = { list: 'bullet', bold: true };
  expect(isAttributeActive(styles, 'list', 'bullet')).toBe(true);
  expect(isAttributeActive(styles, 'list', 'ordered')).toBe(false);
  expect(isAttributeActive(styles, 'bold', true)).toBe(true);
});
