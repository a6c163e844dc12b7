/*
 * Turns the state of the notes page into rows or a grid that is drawn lazily. `NoteList` settles
 * the look, the highlighted notes and the deferred search result, and `NoteRows` works out the
 * labels of each note. Notes and keyword are deferred together as one object, so the highlighted
 * word always belongs to the notes shown.
 */
import { memo, useDeferredValue, useMemo } from 'react';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { ScopedList } from '../../groups/page/scoped_list.tsx';
import { noteGroupsKey } from '../../groups/store/entity_group_store.ts';
import { LazyRows } from '../../ui_common/lists/lazy_rows.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { noteDateLabel } from '../attributes/note_date_texts.ts';
import type { NotesPageState } from '../page/notes_page.ts';
import type { Note } from '../store/note.ts';
import { EmptyNoteList } from './empty_note_list.tsx';
import { NoteItem } from './note_item.tsx';
import type { NoteItemProps } from './note_item_parts.tsx';
import styles from './note_list.module.css';

interface NoteListProps {
  readonly page: NotesPageState;
}

/** Usual heights of the items in pixels, with the gap below. */
const heights = { row: 102, compact: 62, card: 100 };

/** The notes that the page shows, as a list or in two columns. */
export function NoteList({ page }: NoteListProps) {
  const { noteDisplayMode, noteListTitleOnly, notePreviewLines } = useService(appSettingsKey);
  const { visibleNotes, keyword, groupFilter, viewFilter, tagFilter, today } = page;
  const { selectionMode, selectedNoteId, selectedNoteIds } = page;
  // Showing titles only matters for the list; the grid uses cards whatever that setting says.
  const listLook = noteListTitleOnly ? 'compact' : 'row';
  const isGrid = noteDisplayMode === 'grid';
  const look = isGrid ? 'card' : listLook;
  // Whoever types a word to search for sees each letter at once, and the notes as soon as there is time.
  const found = useDeferredValue(useMemo(() => ({ visibleNotes, keyword }), [visibleNotes, keyword]));

  // Outside selection the open note is the only member, or the set is empty. Memoised because a
  // new set on each render would make the memo of `NoteRows` useless.
  const highlightedIds = useMemo(
    () => (selectionMode ? selectedNoteIds : new Set(selectedNoteId === null ? [] : [selectedNoteId])),
    [selectionMode, selectedNoteId, selectedNoteIds],
  );

  // Without this the message for an empty list would appear while the notes are still loading.
  if (!page.isLoaded) return null;
  if (found.visibleNotes.length === 0) return <EmptyNoteList page={page} />;
  // JSON keeps a null group filter apart from the empty string of the default group, which simple
  // joining would not.
  return (
    <ScopedList
      scope={JSON.stringify([found.keyword, groupFilter, viewFilter, tagFilter])}
      look={isGrid ? 'grid' : 'list'}
      className={`${styles.list} ${styles[look]}`}
    >
      <NoteRows
        notes={found.visibleNotes}
        keyword={found.keyword}
        highlightedIds={highlightedIds}
        isSelecting={selectionMode}
        {...{ page, look, groupFilter, today }}
        previewLines={notePreviewLines}
        isSinglePane={page.props.isSinglePane}
      />
    </ScopedList>
  );
}

interface NoteRowsProps
  extends Pick<NoteItemProps, 'page' | 'look' | 'keyword' | 'previewLines' | 'isSelecting' | 'isSinglePane'> {
  readonly notes: readonly Note[];
  readonly highlightedIds: ReadonlySet<string>;
  readonly groupFilter: string | null;
  readonly today: DateTime;
}

const NoteRows = memo(function NoteRows({
  notes,
  highlightedIds,
  groupFilter,
  today,
  ...shared
}: NoteRowsProps) {
  const groups = useService(noteGroupsKey);
  // The paths below come from `groups` and not from props, so the memo would hide a change to a
  // group; following the revision draws the rows anew.
  useNotifier(groups.revision);
  const { look, keyword } = shared;

  // During a search each note gets a path, as results may come from anywhere. Otherwise only the
  // unfiltered list shows one, and not for the default group: with a group filter set and no
  // keyword, the result is null.
  function groupPathOf({ groupUuid }: Note): string | null {
    const group = groups.nearestLiveGroup(groupUuid);
    const isShown = keyword !== '' || (groupFilter === null && group !== '');
    return isShown ? groups.groupDisplayPath(group) : null;
  }

  // Label, path and highlight are reduced to strings and a boolean here, so that the memo of
  // `NoteItem` can compare them by value. Were the whole set passed on, choosing one note would
  // redraw each drawn item.
  return (
    <LazyRows
      rows={notes}
      rowHeight={heights[look]}
      drawnAtOnce={16}
      className={styles.block}
      draw={note => (
        <NoteItem
          key={note.id}
          {...shared}
          note={note}
          dateLabel={noteDateLabel(note, today)}
          groupPath={groupPathOf(note)}
          isHighlighted={highlightedIds.has(note.id)}
        />
      )}
    />
  );
});
