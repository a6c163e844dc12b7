/*
 * Joins the page state to the editor of the open note. The editor made here for noteId is lent to
 * the page while the pane is drawn, so that closing, by either way back, can first ask it whether
 * the note may be closed. The width of the window only changes what NoteEditor is given: the
 * full-screen switch is passed in a wide window alone.
 */
import { useContext, useEffect } from 'react';
import { useEndOnBack } from '../../ui_common/dialogs/use_end_on_back.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { type NoteEditorProps, NoteEditorState } from '../editor/note_editor.ts';
import { NoteEditor } from '../editor/note_editor.tsx';
import type { NotesPageState } from './notes_page.ts';

interface OpenNotePaneProps {
  readonly page: NotesPageState;
  readonly noteId: string;
}

/** The open note beside the list or, on phones, in place of it. It stays the same editor whatever the window does. */
export function OpenNotePane({ page, noteId }: OpenNotePaneProps) {
  const services = useContext(ServicesContext);
  const editor = useViewState<NoteEditorProps, NoteEditorState>(NoteEditorState, {
    services,
    noteId,
    onStays: id => page.showNote(id),
  });
  const { isSinglePane } = page.props;
  // Without this, closeNote finds null in page.editor and closes the note without waiting for
  // mayClose.
  useEffect(() => {
    page.editor = editor;
    return () => {
      page.editor = null;
    };
  }, [page, editor]);
  useEndOnBack(isSinglePane, () => page.closeNote());
  return (
    <NoteEditor
      editor={editor}
      isWide={!isSinglePane}
      onBack={() => page.closeNote()}
      fullScreen={
        isSinglePane ? undefined : { isOn: page.editorExpanded, toggle: () => page.toggleExpanded() }
      }
    />
  );
}
