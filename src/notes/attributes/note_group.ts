import type { Services } from '../../app_state/services.ts';
import { noteGroupsKey } from '../../groups/store/entity_group_store.ts';
import type { Note } from '../store/note.ts';
import { noteManagerKey } from '../store/note_manager.ts';

/** The group in which the note is now, as it is stored. '' is the default group. */
export function effectiveGroupOfNote(services: Services, note: Pick<Note, 'id' | 'groupUuid'>): string {
  const stored = services.get(noteManagerKey).getNoteById(note.id) ?? note;
  return services.get(noteGroupsKey).nearestLiveGroup(stored.groupUuid);
}

/** All of them or, when something fails, none. What is gone meanwhile, or is in the group already, is left alone. */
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
