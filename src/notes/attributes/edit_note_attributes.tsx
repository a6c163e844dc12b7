/*
 * Lets the user change the date, tag, color or group of a note. Each function opens a picker with
 * the present value, stops if nothing was chosen, and saves the choice with a message for the
 * user. The Note passed in supplies the id and the starting value only. The saving goes by the id,
 * so text written while a picker was open is kept.
 */
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { showDateSheet } from '../../form_parts/date_section/date_sheet.tsx';
import { pickGroup } from '../../groups/manage/pick_group.tsx';
import { noteGroupsKey } from '../../groups/store/entity_group_store.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import type { Color } from '../../ui_common/look/color.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { showTagPicker } from '../../ui_common/tags/show_tag_picker.tsx';
import type { Note } from '../store/note.ts';
import { noteManagerKey } from '../store/note_manager.ts';
import { changeNoteFields } from './change_note_fields.ts';
import { noteFullDateText } from './note_date_texts.ts';
import { effectiveGroupOfNote, moveNotesByHand } from './note_group.ts';
import { renameNoteTag } from './rename_note_tag.ts';
import { showColorPickerDialog } from './show_color_picker_dialog.tsx';

/** Asks on which day the calendar is to show the note. */
export async function editNoteDate(services: Services, { id, date }: Note, anchor?: Anchor): Promise<void> {
  // A note without a date starts at today and has nothing to clear.
  const options = { date: date ?? services.get(deviceKey).clock.today, canClear: date !== null, anchor };
  const chosen = await showDateSheet(services.get(presenterKey), options);
  if (!chosen) return;
  // No choice at all has returned above. A choice without a day means the date was cleared, which
  // is stored as zero in all three fields.
  const { year, month, day } = chosen.day ?? { year: 0, month: 0, day: 0 };
  const text = chosen.day ? `已设置便签日期: ${noteFullDateText(chosen.day)}` : '已清除便签日期';
  await changeNoteFields(services, id, { year, month, day }, text);
}

/** Asks for the tag of a note, which has one at most. All tags can be renamed and deleted there, too. */
export async function editNoteTag(services: Services, { id, tag }: Note): Promise<void> {
  const notes = services.get(noteManagerKey);
  const presenter = services.get(presenterKey);
  const renameTag = (name: string, newName: string) =>
    renameNoteTag(services, name, newName, '便签保存失败，请重试');
  const chosen = await showTagPicker(presenter, {
    title: '选择标签',
    // A function, so each call reads the store afresh and finds tags as they are after a rename or
    // deletion. Repeated names are merged: two notes tagged 工作 give one entry. The note's own tag
    // is put in front if the list lacks it.
    tags: () => {
      const stored = notes.notes.map(note => note.tag.trim()).filter(name => name !== '');
      const own = notes.getNoteById(id)?.tag ?? '';
      const names = own === '' || stored.includes(own) ? stored : [own, ...stored];
      return [...new Set(names)].map(name => ({ key: name, label: name }));
    },
    value: tag === '' ? [] : [tag],
    // Stores nothing. A new tag exists only through a note that has it, so it is saved when it is
    // chosen.
    onCreate: async name => name,
    onRename: ({ key }, name) => renameTag(key, name),
    onDelete: async ({ key }) => {
      const message = `删除「${key}」后，使用它的便签将移除此标签。`;
      // Deleting a tag is renaming it to nothing, and it does not start unless the user confirms.
      return (await presenter.showDeleteConfirmDialog(message, '删除标签')) && renameTag(key, '');
    },
  });
  // A dismissed picker gives null and falls back to the present tag, so nothing is saved. An empty
  // choice gives '' and removes the tag, and ['工作'] sets 工作.
  const [newTag = ''] = chosen ?? [tag];
  if (newTag !== tag)
    await changeNoteFields(services, id, { tag: newTag }, newTag ? `已设置标签「${newTag}」` : '已移除标签');
}

const noteColors: readonly Color[] = [
  0xfffff9c4, 0xffffe0b2, 0xffffccbc, 0xfff8bbd0, 0xffe1bee7, 0xffd1c4e9, 0xffc5cae9, 0xffbbdefb, 0xffb3e5fc,
  0xffb2ebf2, 0xffb2dfdb, 0xffc8e6c9, 0xffdcedc8, 0xfff0f4c3, 0xffffecb3,
];

export async function changeNoteColor(services: Services, { id, colorValue }: Note): Promise<void> {
  // Zero is stored for a note without a color, and the dialog gets undefined for it.
  const options = { colors: noteColors, current: colorValue || undefined };
  const chosen = await showColorPickerDialog(services.get(presenterKey), options);
  // Null here means the dialog was dismissed. Clearing the color arrives as an object whose color
  // is null, and is saved as zero.
  if (!chosen) return;
  const text = chosen.color === null ? '已清除颜色' : '已更改颜色';
  await changeNoteFields(services, id, { colorValue: chosen.color ?? 0 }, text);
}

/** Asks for the group of a note, in a menu at the control. */
export async function chooseNoteGroup(services: Services, note: Note, anchor: Anchor): Promise<void> {
  const current = effectiveGroupOfNote(services, note);
  const chosen = await pickGroup(services, services.get(noteGroupsKey), current, anchor);
  // Compared with null instead of tested for truth, because a group can be the empty string, which
  // stands for none. Choosing the present group again saves nothing.
  if (chosen === null || chosen === current) return;
  await moveNotesByHand(services, [note.id], chosen);
}
