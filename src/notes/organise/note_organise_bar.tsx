/*
 * Shows the bar for choosing notes and passes its buttons on to the page, which holds the choice.
 */
import { useEndOnBack } from '../../ui_common/dialogs/use_end_on_back.tsx';
import { BatchSelectionBar } from '../../ui_common/selection/batch_selection_bar.tsx';
import { toggleAll } from '../../ui_common/selection/toggle_all.ts';
import type { NotesPageState } from '../page/notes_page.ts';
import { moveChosenNotes } from './move_notes.tsx';

interface NoteOrganiseBarProps {
  readonly page: NotesPageState;
}

/** What can be done with the notes that are chosen on the page. Draws nothing unless notes are being chosen. */
export function NoteOrganiseBar({ page }: NoteOrganiseBarProps) {
  const { selectionMode, selectedNoteIds } = page;
  // Stands before the early return, because hooks must run in the same order at each drawing.
  // Going back ends the choosing only in a single pane.
  useEndOnBack(selectionMode && page.props.isSinglePane, () => page.endOrganising());
  if (!selectionMode) return null;

  return (
    <BatchSelectionBar
      text={`已选 ${selectedNoteIds.size} 条`}
      moveLabel="移动已选便签到分组"
      onSelectAll={() => {
        // Only the notes in sight count: with one of two chosen, both become chosen; with both
        // chosen, the choice is emptied.
        const shownIds = page.visibleNotes.map(({ id }) => id);
        page.selectNotes(toggleAll(selectedNoteIds, shownIds));
      }}
      onMove={selectedNoteIds.size > 0 ? () => moveChosenNotes(page) : null}
      onEnd={() => page.endOrganising()}
    />
  );
}
