import type { GroupTree } from '../../groups/store/group_tree.ts';
import type { Note } from '../store/note.ts';

export type NoteViewFilter = 'all' | 'last7Days' | 'starred' | 'locked' | 'withDate';

/** What narrows the list, besides a search. */
export interface NoteFilter {
  readonly viewFilter: NoteViewFilter;
  /** The chosen group: null for all, '' for the default one. */
  readonly groupFilter: string | null;
  readonly tagFilter: string | null;
}

type GroupScope = Pick<GroupTree, 'isInGroupScope'>;

const sevenDays = 7 * 24 * 3_600_000;

/**
 * Whether the note belongs to the view. `now` is an instant, the same for all notes that are counted or listed
 * together.
 */
export function noteMatchesView(note: Note, view: NoteViewFilter, now: number): boolean {
  if (view === 'starred') return note.isStar;
  if (view === 'locked') return note.isLock;
  if (view === 'withDate') return note.date !== null;
  if (view === 'all') return true;
  const age = now - note.updatedAt.instant;
  return age >= 0 && age <= sevenDays;
}

export function filterNotesForView(
  notes: readonly Note[],
  { viewFilter, groupFilter, tagFilter }: NoteFilter,
  groups: GroupScope,
  now: number,
): readonly Note[] {
  const isInScope = scopeTest(groups, groupFilter);
  return notes.filter(
    note =>
      isInScope(note) &&
      noteMatchesView(note, viewFilter, now) &&
      (tagFilter === null || note.tag === tagFilter),
  );
}

/** How many of the notes in the chosen group and view have each tag, in the order of their names. */
export function tagCountsInScope(
  notes: readonly Note[],
  { viewFilter, groupFilter }: Omit<NoteFilter, 'tagFilter'>,
  groups: GroupScope,
  now: number,
): ReadonlyMap<string, number> {
  const counts = new Map<string, number>();
  const isInScope = scopeTest(groups, groupFilter);
  for (const note of notes) {
    if (note.tag === '' || !isInScope(note) || !noteMatchesView(note, viewFilter, now)) continue;
    counts.set(note.tag, (counts.get(note.tag) ?? 0) + 1);
  }
  return new Map([...counts].sort(([a], [b]) => (a < b ? -1 : 1)));
}

/**
 * The result tells whether a note lies in the chosen group. Thousands of notes lie in a few groups, so each is asked
 * about once.
 */
function scopeTest(groups: GroupScope, chosen: string | null): (note: Note) => boolean {
  const answers = new Map<string, boolean>();
  return ({ groupUuid }) => {
    const answer = answers.get(groupUuid) ?? groups.isInGroupScope(groupUuid, chosen);
    answers.set(groupUuid, answer);
    return answer;
  };
}
