/*
 * Moves notes to a group that the user picks in a sheet. The choice on the page is first turned
 * into notes, then the sheet is awaited, then all ids go into one common move. The outcome travels
 * back as a boolean, which decides whether choosing ends.
 */
import type { Services } from '../../app_state/services.ts';
import { countsByGroup } from '../../groups/manage/counts_by_group.ts';
import { showGroupManagerSheet } from '../../groups/manage/show_group_manager_sheet.tsx';
import { noteGroupsKey } from '../../groups/store/entity_group_store.ts';
import { effectiveGroupOfNote, moveNotesByHand } from '../attributes/note_group.ts';
import type { NotesPageState } from '../page/notes_page.ts';
import type { Note } from '../store/note.ts';
import { noteManagerKey } from '../store/note_manager.ts';

/** Asks for a group and moves the notes there. False when they stay where they are. */
export async function moveNotesToChosenGroup(services: Services, notes: readonly Note[]): Promise<boolean> {
  const [first] = notes;
  // Without a note there is nothing to highlight or move, so no sheet opens.
  if (!first) return false;
  const groups = services.get(noteGroupsKey);
  const manager = services.get(noteManagerKey);
  const chosen = await showGroupManagerSheet(services, groups, {
    title: notes.length === 1 ? '移动便签' : `移动 ${notes.length} 条便签`,
    highlighted: effectiveGroupOfNote(services, first),
    counts: countsByGroup(groups, manager.revision, () => manager.notes),
    showAllRow: false,
  });
  if (!chosen) return false;
  // A chosen row without a uuid becomes '', the default group. A closed sheet has already returned
  // above.
  const groupUuid = chosen.uuid ?? '';
  const ids = notes.map(({ id }) => id);
  return moveNotesByHand(services, ids, groupUuid);
}

/** Moves the notes that are chosen on the page. */
export async function moveChosenNotes(page: NotesPageState): Promise<void> {
  const { services } = page.props;
  const { notes } = services.get(noteManagerKey);
  // Taken from all notes, not only those in sight, so a chosen note that a filter hides is moved
  // too.
  const chosen = notes.filter(({ id }) => page.selectedNoteIds.has(id));
  // After a cancelled or failed move the choice stays, ready for another try.
  if (await moveNotesToChosenGroup(services, chosen)) page.endOrganising();
}
