/*
 * Creates the editor state for the note whose id is `input` and shows it in a page frame, in the
 * phone or the wide layout. State and frame are linked both ways: the state receives `frame.close`
 * as `onGone`, and the frame asks the state through `mayClose` before the page is left.
 */
import { useContext, useEffect } from 'react';
import { usePhoneLayout } from '../../ui_common/look/use_phone_layout.tsx';
import { usePageFrame } from '../../ui_common/pages/page_frame.tsx';
import { PageHeader } from '../../ui_common/pages/page_header.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { noteColors } from '../list/note_colors.tsx';
import { type NoteEditorProps, NoteEditorState } from './note_editor.ts';
import { NoteEditor } from './note_editor.tsx';
import styles from './note_editor_page.module.css';

/** A note in a page of its own. */
export function NoteEditorPage({ input }: { readonly input: string }) {
  const services = useContext(ServicesContext);
  const frame = usePageFrame();
  const isPhone = usePhoneLayout();
  const editor = useViewState<NoteEditorProps, NoteEditorState>(NoteEditorState, {
    services,
    noteId: input,
    onGone: frame.close,
  });
  // The result of `beforeLeaving` is handed to React as the cleanup, which runs on unmount and
  // before the effect runs for another frame or editor.
  useEffect(() => frame.beforeLeaving(() => editor.mayClose()), [frame, editor]);
  return (
    <div className={styles.page} style={noteColors(editor.colorValue)}>
      {!isPhone && <PageHeader title="编辑便签" />}
      <NoteEditor editor={editor} isWide={!isPhone} onBack={frame.leave} />
    </div>
  );
}
