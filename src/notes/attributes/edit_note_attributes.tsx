import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { showDateSheet } from '../../form_parts/date_section/date_sheet.tsx';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { showTagPicker } from '../../ui_common/tags/show_tag_picker.tsx';
import type { Note } from '../store/note.ts';
import { noteManagerKey } from '../store/note_manager.ts';
import { noteFullDateText } from './note_date_texts.ts';

/** Asks on which day the calendar is to show the note. */
export async function editNoteDate(services: Services, { id, date }: Note, anchor?: Anchor): Promise<void> {
  const options = { date: date ?? services.get(deviceKey).clock.today, canClear: date !== null, anchor };
  const chosen = await showDateSheet(services.get(presenterKey), options);
  if (!chosen) return;
  const { year, month, day } = chosen.day ?? { year: 0, month: 0, day: 0 };
  const isSaved = await saveAttributes(services, id, { year, month, day });
  const text = chosen.day ? `已设置笔记日期: ${noteFullDateText(chosen.day)}` : '已清除笔记日期';
  if (isSaved) services.get(toastCenterKey).showSuccessToast(text);
}

/** A note has one tag. The others can be renamed and deleted there, too. */
export async function editNoteTag(services: Services, { id, tag }: Note): Promise<void> {
  const notes = services.get(noteManagerKey);
  const presenter = services.get(presenterKey);
  const chosen = await showTagPicker(presenter, {
    title: '选择标签',
    searchHint: '搜索或创建标签',
    tags: () => {
      const stored = notes.notes.map(note => note.tag.trim()).filter(name => name !== '');
      const own = notes.getNoteById(id)?.tag ?? '';
      const names = own === '' || stored.includes(own) ? stored : [own, ...stored];
      return [...new Set(names)].map(name => ({ key: name, label: name }));
    },
    value: tag === '' ? [] : [tag],
    onCreate: async name => name,
    onRename: async ({ key }, name) => {
      await notes.renameTag(key, name);
      return true;
    },
    onDelete: async ({ key }) => {
      const message = `确定要删除标签「${key}」吗？\n这将清空所有笔记中的该标签。`;
      const isSure = await presenter.showDeleteConfirmDialog(message, '删除标签');
      if (isSure) await notes.renameTag(key, '');
      return isSure;
    },
  });
  if (chosen) await saveAttributes(services, id, { tag: chosen[0] ?? '' });
}

/** On the note as it is stored by now: its text may have been written on meanwhile. */
async function saveAttributes(
  services: Services,
  id: string,
  changes: Parameters<Note['copyWith']>[0],
): Promise<boolean> {
  try {
    await services.get(noteManagerKey).saveNote(id, current => current.copyWith(changes));
    return true;
  } catch {
    services.get(toastCenterKey).showErrorToast('便签保存失败，请重试');
    return false;
  }
}
