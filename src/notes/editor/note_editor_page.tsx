import CloseRounded from '@mui/icons-material/CloseRounded';
import { useContext, useEffect } from 'react';
import { usePhoneLayout } from '../../ui_common/look/use_phone_layout.tsx';
import { usePageFrame } from '../../ui_common/pages/page_frame.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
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
  useEffect(() => frame.beforeLeaving(() => editor.mayClose()), [frame, editor]);
  return (
    <div className={styles.page} style={noteColors(editor.colorValue)}>
      {!isPhone && (
        <header className={styles.header}>
          <h1>编辑笔记</h1>
          <CvAppBarActionButton icon={<CloseRounded />} tooltip="关闭" iconSize={24} onClick={frame.leave} />
        </header>
      )}
      <NoteEditor editor={editor} isWide={!isPhone} onBack={frame.leave} />
    </div>
  );
}
