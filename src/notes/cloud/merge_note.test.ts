/*
 * Checks mergeNoteText on a table of tiny texts in which each letter is a line of its own. A row
 * gives the versions and the text expected from them; `isOwn` and `isApart` count as false where a
 * row leaves them out.
 */
import { expect, test } from 'vitest';
import { Note } from '../store/note.ts';
import { mergeNoteText } from './merge_note.ts';

/**
 * 'ab' becomes '<p>a</p><p>b</p>', since `$&` stands for the matched letter.
 */
const note = (text: string) => new Note({ content: text.replace(/./g, '<p>$&</p>') });

test.each([
  { previous: 'a', mine: 'ab', theirs: 'a', text: 'ab' },
  { previous: 'a', mine: 'a', theirs: 'b', text: 'b' },
  { previous: 'a', mine: 'ab', theirs: 'ac', text: 'acb' },
  { previous: 'abc', mine: 'axc', theirs: 'ayc', text: 'axc', isApart: true },
  { previous: 'abc', mine: 'axcz', theirs: 'wayc', text: 'waxcz', isApart: true },
  { previous: 'abc', mine: 'xbc', theirs: 'abz', text: 'xbz' },
  { previous: 'ab', mine: 'a', theirs: 'abc', text: 'ac' },
  { previous: null, mine: 'ab', theirs: 'ac', text: 'ab', isApart: true },
  { previous: null, mine: 'abc', theirs: 'ab', text: 'abc' },
  // The text was sent from here, and changed since.
  { previous: 'a', mine: 'ac', theirs: 'ab', isOwn: true, text: 'ac' },
  // A request from here that arrived after the text of another device.
  { previous: 'ab', mine: 'ab', theirs: 'a', isOwn: true, text: 'ab' },
])('of $mine and $theirs after $previous: $text', row => {
  const { previous, mine, theirs, isOwn = false, text, isApart = false } = row;
  // A null `previous` stays null: that means nobody knows the earlier text, which is not the same
  // as an empty one.
  const versions = { mine: note(mine), theirs: note(theirs), previous: previous ? note(previous) : null };
  expect(mergeNoteText(versions, isOwn)).toEqual({ content: note(text).content, isApart });
});
