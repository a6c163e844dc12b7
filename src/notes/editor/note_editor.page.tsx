/*
 * Registers the note editor page under its key, with title and size, and imports its component
 * only when the fetching callback runs.
 */
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import { registerPage } from '../../ui_common/pages/registered_page.tsx';
import { notePageKey } from './note_page_key.ts';

const NoteEditorPage = fetchedPage(async () => (await import('./note_editor_page.tsx')).NoteEditorPage);

export const pages = [
  registerPage(notePageKey, {
    title: '编辑便签',
    width: 700,
    height: 560,
    Page: NoteEditorPage,
    hasOwnHeader: true,
  }),
];
