import { lazy } from 'react';
import type { RegisteredTab } from '../ui_common/pages/registered_page.tsx';
import { createNoteFor } from './editor/open_note_page.ts';

const fetchPage = async () => (await import('./recent_notes_page.tsx')).RecentNotesPage;

export const tab: RegisteredTab = {
  id: 'note',
  Page: lazy(async () => ({ default: await fetchPage() })),
  fetchPage,
  create: services => void createNoteFor(services),
};
