/*
 * Offers the random edits of notes and groups that a trial can pick from, and turns what a device
 * shows into lines that can be compared. `changesOfNotes` looks at the notes and groups as they
 * are now and returns closures; nothing is written until a caller runs one, and by then a sync may
 * have changed the stored note. `notesOn` prints each paragraph with a blank before and a colon
 * after it, which is how a trial finds out whether a written value is still there.
 */
import { noteGroupsKey } from '../../src/groups/store/entity_group_store.ts';
import { Note } from '../../src/notes/store/note.ts';
import { noteManagerKey } from '../../src/notes/store/note_manager.ts';
import type { CloudDevice } from './cloud_device.ts';
import type { RandomChange, RandomWork } from './random_work.ts';

/** Works on notes and their groups. Each change of a text adds a sentence, and none of them may get lost. */
export const randomNotes: RandomWork = {
  changes: changesOfNotes,
  shownOn: notesOn,
  files: ['notes.db'],
  createsParts: true,
};

function changesOfNotes(
  { services }: CloudDevice,
  value: string,
  pick: <T>(choices: readonly T[]) => T | undefined,
): readonly RandomChange[] {
  const notes = services.get(noteManagerKey);
  const groups = services.get(noteGroupsKey);
  const note = pick(notes.notes);
  const group = pick(groups.groups);
  const groupUuid = pick(['', ...groups.groups.map(({ uuid }) => uuid)]) ?? '';
  const changes: RandomChange[] = [
    {
      text: `writes the note ${value} in ${groupUuid}`,
      run: () => notes.createNote(new Note({ title: value, content: `<p>${value}</p>`, groupUuid })),
      created: value,
    },
    { text: `adds the group ${value}`, run: () => groups.createGroup(value, 0xff2196f3) },
  ];
  if (note) {
    const { id } = note;
    const sentences = note.plainText.split('\n');
    // The paragraph is added to `stored`, the content at the time of the run, so whatever a pull
    // has brought since this list was built is kept.
    const write = {
      text: `writes ${value} in ${id}: ${sentences}`,
      run: () =>
        notes.change(
          edit =>
            edit.saveNote(id, stored => stored.copyWith({ content: `${stored.content}<p>${value}</p>` })) ??
            // A pull may have just deleted the note.
            edit.createNote(new Note({ title: value, content: `<p>${value}</p>` })),
        ),
      created: value,
    };
    const sentence = pick(sentences) ?? '';
    // The new paragraph goes in front, then the first one equal to `sentence` is taken out:
    // paragraphs a1 and b2 with value c3 and sentence a1 become c3 and b2. If that paragraph has
    // gone meanwhile, nothing is removed.
    const rewrite = {
      text: `writes ${value} in place of ${sentence} in ${id}: ${sentences}`,
      run: () =>
        notes.change(
          edit =>
            edit.saveNote(id, stored =>
              stored.copyWith({
                content: `<p>${value}</p>${stored.content}`.replace(`<p>${sentence}</p>`, ''),
              }),
            ) ?? edit.createNote(new Note({ title: value, content: `<p>${value}</p>` })),
        ),
      created: value,
      deleted: sentence,
    };
    // `write` stands in the list three times to be picked more often: with a note but no group it
    // is 3 of 9 choices.
    changes.push(write, write, write, rewrite);
    changes.push(
      {
        text: `stars ${id}: ${sentences}`,
        run: () =>
          notes.change(edit => edit.saveNote(id, stored => stored.copyWith({ isStar: !stored.isStar }))),
      },
      { text: `deletes ${id}: ${sentences}`, run: () => notes.deleteNote(id), deleted: sentences },
      {
        text: `moves ${id} to ${groupUuid}: ${sentences}`,
        run: () =>
          notes.change(edit => edit.saveNote(id, stored => stored.copyWith({ groupUuid }), { touch: false })),
      },
    );
  }
  if (group) {
    changes.push(
      { text: `renames the group ${group.name} to ${value}`, run: () => groups.editGroup(group.uuid, value) },
      { text: `moves the group ${group.name}`, run: () => groups.moveGroup(group.uuid, -1) },
      { text: `deletes the group ${group.name}`, run: () => groups.deleteGroup(group.uuid) },
    );
  }
  return changes;
}

/** All notes and groups. A sentence may stand in several notes, where two devices have written at the same time. */
function notesOn({ services }: CloudDevice): readonly string[] {
  const groups = services.get(noteGroupsKey);
  return [
    ...groups.groups.map(
      ({ uuid, name, color, sortOrder }) => `group ${uuid}: ${name} ${color} ${sortOrder}`,
    ),
    ...services.get(noteManagerKey).notes.map(note => {
      const group = groups.findGroup(groups.nearestLiveGroup(note.groupUuid))?.name;
      // The blank and the colon keep a search for b1 from finding b12.
      const sentences = note.plainText.split('\n').map(sentence => ` ${sentence}: `);
      // The line has the `remoteId` but not the `id` used in the changes, so a note whose ids
      // differ between devices still gives equal lines.
      return `note ${note.remoteId} ${note.title} ${note.isStar} in ${group} ${sentences}`;
    }),
  ];
}
