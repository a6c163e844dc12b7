/*
 * Registers the notes tab, whose page is loaded through a dynamic import when it is needed.
 */
import { fetchedPage } from '../ui_common/pages/fetched_page.tsx';
import type { RegisteredTab } from '../ui_common/pages/registered_page.tsx';
import { createNoteFor } from './editor/open_note_page.ts';
import { createActionsKey } from './page/create_actions.ts';

const fetchPage = async () => (await import('./page/notes_page.tsx')).NotesPage;

export const tab: RegisteredTab = {
  id: 'note',
  Page: fetchedPage(fetchPage),
  fetchPage,
  searchHint: '搜索全部便签',
  create(services) {
    // Looked up at each press: while no page has set an action here, the note is created from the
    // services alone.
    const { note: createOnPage } = services.get(createActionsKey);
    if (createOnPage) createOnPage();
    else void createNoteFor(services);
  },
};
