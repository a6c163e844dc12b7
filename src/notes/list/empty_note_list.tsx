/*
 * Picks the message for an empty list from the filters of the page, and offers one action with it.
 * Narrowing by keyword, view or tag leads to showing all notes, while a plain list or group leads
 * to creating one.
 */
import FolderOpenOutlined from '@mui/icons-material/FolderOpenOutlined';
import InboxOutlined from '@mui/icons-material/InboxOutlined';
import SearchOffRounded from '@mui/icons-material/SearchOffRounded';
import StickyNote2Outlined from '@mui/icons-material/StickyNote2Outlined';
import { noteGroupsKey } from '../../groups/store/entity_group_store.ts';
import { EmptyState } from '../../ui_common/cards/empty_state.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import type { NotesPageState } from '../page/notes_page.ts';

/** Says why there are no notes, and what to do about it. */
export function EmptyNoteList({ page }: { readonly page: NotesPageState }) {
  const { defaultGroupName } = useService(noteGroupsKey);
  const { keyword, viewFilter, tagFilter, groupFilter } = page;
  // Comes before the look at the group: with a keyword inside a group, the notes may be missing
  // only because of the keyword, so calling the group empty could be untrue.
  if (keyword !== '' || viewFilter !== 'all' || tagFilter !== null) {
    const showAll = { label: '显示全部便签', run: () => page.selectGroup(null) };
    return <EmptyState icon={SearchOffRounded} text="没有符合条件的便签" action={showAll} />;
  }
  const create = { label: '新建便签', run: () => page.createNote() };
  if (groupFilter === null) {
    return <EmptyState icon={StickyNote2Outlined} text="还没有便签" action={create} />;
  }
  // The empty string stands for the default group, unlike null, which means no group filter; a
  // truthiness test would confuse the two.
  const isDefault = groupFilter === '';
  return (
    <EmptyState
      icon={isDefault ? InboxOutlined : FolderOpenOutlined}
      text={isDefault ? `${defaultGroupName}暂无便签` : '这个分组还没有便签'}
      hint="新建便签后会显示在这里"
      action={create}
    />
  );
}
