import type { RegisteredTab } from '../ui_common/pages/registered_page.tsx';
import { useFetched } from '../ui_common/state/use_fetched.tsx';
import { createNoteFor } from './editor/open_note_page.ts';
import { createActionsKey } from './page/create_actions.ts';

const fetchPage = async () => (await import('./page/notes_page.tsx')).NotesPage;

function NoteTab() {
  const Page = useFetched(fetchPage, true);
  return Page && <Page />;
}

export const tab: RegisteredTab = {
  id: 'note',
  Page: NoteTab,
  fetchPage,
  create(services) {
    const { note: createOnPage } = services.get(createActionsKey);
    if (createOnPage) createOnPage();
    else void createNoteFor(services);
  },
};
