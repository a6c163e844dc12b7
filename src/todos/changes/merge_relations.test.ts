import { expect, test } from 'vitest';
import { mergeRelations } from './merge_relations.ts';

test.each([
  ['both added one', 'A', 'A B', 'A C', 'A C B'],
  ['removed here, added there', 'A', '', 'A C', 'C'],
  ['not touched here', 'A B', 'A B', 'C', 'C'],
  ['not touched there', 'A B', 'B A', 'A B', 'B A'],
  ['added on both sides', 'A', 'A B', 'A B C', 'A B C'],
])('tags %s', (_, opened, edited, stored, merged) => {
  // Without the filter, splitting '' would give one empty tag id instead of none.
  const todo = (tagIds: string) => ({ listId: '', tagIds: tagIds.split(' ').filter(Boolean) });
  expect(mergeRelations(todo(stored), todo(edited), todo(opened))).toEqual(todo(merged));
});

test('a list that the user has not chosen stays the one that another device chose', () => {
  const todo = (listId: string) => ({ listId, tagIds: [] });
  expect(mergeRelations(todo('work'), todo('inbox'), todo('inbox')).listId).toBe('work');
  expect(mergeRelations(todo('work'), todo('home'), todo('inbox')).listId).toBe('home');
});
