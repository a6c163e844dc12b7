import type { TodoFilter } from './todo_filter.ts';

type StoredFilter = Pick<TodoFilter, 'quickFilterId' | 'listId' | 'tagIds'>;

/** Writes a filter as the preferences keep it: "today|L:work|T:tag1,tag2". */
export function encodeTodoFilter({ quickFilterId, listId, tagIds }: StoredFilter): string {
  const list = listId === null ? '' : `|L:${listId}`;
  const tags = tagIds.length === 0 ? '' : `|T:${tagIds}`;
  return quickFilterId + list + tags;
}

/** Reads a filter from the preferences. Null when the text says nothing. */
export function decodeTodoFilter(text: string): StoredFilter | null {
  if (text === '') return null;
  if (text.includes('/')) return decodeEarlierForm(text.split('/'));
  const [quickFilterId = '', ...parts] = text.split('|');
  const valuesOf = (mark: string) => parts.filter(part => part.startsWith(mark)).map(part => part.slice(2));
  return {
    quickFilterId,
    listId: valuesOf('L:').at(-1) || null,
    tagIds: valuesOf('T:').flatMap(ids => ids.split(',')),
  };
}

/** Reads the form of earlier versions: "quick/star", "list/work" or "tag/tag1". */
function decodeEarlierForm([kind, id = '', ...others]: readonly string[]): StoredFilter | null {
  if (others.length > 0) return null;
  const everything = { quickFilterId: 'all', listId: null, tagIds: [] };
  if (kind === 'quick') return { ...everything, quickFilterId: id };
  if (kind === 'list') return { ...everything, listId: id };
  return kind === 'tag' ? { ...everything, tagIds: [id] } : null;
}
