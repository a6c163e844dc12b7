import { useContext } from 'react';
import { useEndOnBack } from '../../ui_common/dialogs/use_end_on_back.tsx';
import { BatchSelectionBar } from '../../ui_common/selection/batch_selection_bar.tsx';
import { toggleAll } from '../../ui_common/selection/toggle_all.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import type { NotesPageState } from '../page/notes_page.ts';
import { noteManagerKey } from '../store/note_manager.ts';
import { moveNotesToChosenGroup } from './move_notes.tsx';

interface NoteOrganiseBarProps {
  readonly page: NotesPageState;
}

/** What can be done with the notes that are chosen on the page. Draws nothing unless notes are being chosen. */
export function NoteOrganiseBar({ page }: NoteOrganiseBarProps) {
  const services = useContext(ServicesContext);
  const { selectionMode, selectedNoteIds } = page;
  useEndOnBack(selectionMode && page.props.isSinglePane, () => page.endOrganising());
  if (!selectionMode) return null;

  async function move(): Promise<void> {
    const chosen = services.get(noteManagerKey).notes.filter(({ id }) => selectedNoteIds.has(id));
    if (await moveNotesToChosenGroup(services, chosen)) page.endOrganising();
  }

  return (
    <BatchSelectionBar
      text={`已选 ${selectedNoteIds.size} 条`}
      moveLabel="移动已选便签到分组"
      onSelectAll={() => {
        const shownIds = page.visibleNotes.map(({ id }) => id);
        page.selectNotes(toggleAll(selectedNoteIds, shownIds));
      }}
      onMove={selectedNoteIds.size > 0 ? move : null}
      onEnd={() => page.endOrganising()}
    />
  );
}
