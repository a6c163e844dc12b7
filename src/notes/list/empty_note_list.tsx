import AddRounded from '@mui/icons-material/AddRounded';
import FolderOpenOutlined from '@mui/icons-material/FolderOpenOutlined';
import InboxOutlined from '@mui/icons-material/InboxOutlined';
import SearchOffRounded from '@mui/icons-material/SearchOffRounded';
import StickyNote2Outlined from '@mui/icons-material/StickyNote2Outlined';
import Button from '@mui/material/Button';
import { noteGroupsKey } from '../../groups/store/entity_group_store.ts';
import { useService } from '../../ui_common/state/services_context.tsx';
import type { NotesPageState } from '../page/notes_page.ts';
import styles from './empty_note_list.module.css';

/** Says why there is nothing, and what to do about it. */
export function EmptyNoteList({ page }: { readonly page: NotesPageState }) {
  const { defaultGroupName } = useService(noteGroupsKey);
  const { keyword, viewFilter, tagFilter, groupFilter } = page;
  if (keyword !== '' || viewFilter !== 'all' || tagFilter !== null) {
    return (
      <div className={styles.empty}>
        <SearchOffRounded />
        <p>没有符合条件的便签</p>
      </div>
    );
  }
  const create = (
    <Button variant="contained" startIcon={<AddRounded />} onClick={() => page.createNote()}>
      新建便签
    </Button>
  );
  if (groupFilter === null) {
    return (
      <div className={styles.empty}>
        <StickyNote2Outlined />
        <p>还没有笔记</p>
        {create}
      </div>
    );
  }
  return (
    <div className={styles.empty}>
      {groupFilter === '' ? <InboxOutlined /> : <FolderOpenOutlined />}
      <p>{groupFilter === '' ? `${defaultGroupName}暂无便签` : '这个分组还没有便签'}</p>
      <small>新建便签后会显示在这里</small>
      {create}
    </div>
  );
}
