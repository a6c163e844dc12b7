import type { GroupTree } from '../../groups/store/group_tree.ts';
import type { Note } from '../store/note.ts';
import { type NoteFilter, type NoteViewFilter, noteMatchesView, tagCountsInScope } from './note_filter.ts';

/** The numbers of notes in the navigation. */
export interface NoteCounts {
  readonly total: number;
  readonly ofView: (view: NoteViewFilter) => number;
  /** Numbers by the uuid of the group, '' for the default one. */
  readonly ofGroup: ReadonlyMap<string, number>;
  /** Numbers by tag, only of the notes in the chosen group and view. */
  readonly ofTag: ReadonlyMap<string, number>;
}

/** Counts all notes as of the same moment. */
export function countNotes(
  notes: readonly Note[],
  filter: NoteFilter,
  groups: GroupTree,
  now: number,
): NoteCounts {
  const views = new Map<NoteViewFilter, number>();
  return {
    total: notes.length,
    ofView(view) {
      const count = views.get(view) ?? notes.filter(note => noteMatchesView(note, view, now)).length;
      views.set(view, count);
      return count;
    },
    ofGroup: groups.itemCountsByGroup(notes.map(note => note.groupUuid)),
    ofTag: tagCountsInScope(notes, filter, groups, now),
  };
}
