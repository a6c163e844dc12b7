/*
 * Registers two gallery views of the quick start, both drawn by one sample whose page state is
 * built from the services in context. Only `isSinglePane` tells them apart: true gives the first
 * steps, false the overview with its figures.
 */
import { useContext } from 'react';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { NotesPageState } from '../page/notes_page.ts';
import { NoteQuickStart } from './note_quick_start.tsx';

function Sample({ isSinglePane }: { readonly isSinglePane: boolean }) {
  const services = useContext(ServicesContext);
  const page = useViewState(NotesPageState, { services, isSinglePane });
  return (
    <main style={{ height: '100dvh' }}>
      <NoteQuickStart page={page} />
    </main>
  );
}

export const screen: RegisteredScreen = {
  title: '便签快速开始',
  views: {
    第一条便签: () => <Sample isSinglePane />,
    概览: () => <Sample isSinglePane={false} />,
  },
};
