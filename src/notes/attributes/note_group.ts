import type { Services } from '../../app_state/services.ts';
import { noteGroupsKey } from '../../groups/store/entity_group_store.ts';
import { changeByHand } from '../../ui_common/feedback/change_by_hand.ts';
import { storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import type { Note } from '../store/note.ts';
import { noteManagerKey } from '../store/note_manager.ts';

/** The group in which the note is now, as it is stored. '' is the default group. */
export function effectiveGroupOfNote(services: Services, note: Pick<Note, 'id' | 'groupUuid'>): string {
  const stored = services.get(noteManagerKey).getNoteById(note.id) ?? note;
  return services.get(noteGroupsKey).nearestLiveGroup(stored.groupUuid);
}

/** Moves notes to a group and says where they are now, with 撤销. False when they stay where they are. */
export async function moveNotesByHand(
  services: Services,
  noteIds: readonly string[],
  groupUuid: string,
): Promise<boolean> {
  const move = () => moveNotesToGroup(services, noteIds, groupUuid);
  const path = services.get(noteGroupsKey).groupDisplayPath(groupUuid);
  const isMoved = await changeByHand(
    services,
    () => storedOrTold(services, move, '移动未完成，请重试'),
    isStored => (isStored ? `已移至${path}` : null),
  );
  return isMoved === true;
}

/** Moves all these notes or, when something fails, none. Notes that are gone or in the group already are left alone. */
export async function moveNotesToGroup(
  services: Services,
  noteIds: Iterable<string>,
  groupUuid: string,
): Promise<void> {
  const groups = services.get(noteGroupsKey);
  await groups.whenLoaded();
  await services.get(noteManagerKey).change(edit => {
    if (groupUuid !== '' && groups.findGroup(groupUuid)?.isDeleted !== false)
      throw new Error('目标分组已不存在');
    for (const id of noteIds) {
      edit.saveNote(id, note => (note.groupUuid === groupUuid ? note : note.copyWith({ groupUuid })), {
        touch: false,
      });
    }
  });
}
