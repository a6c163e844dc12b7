import ArrowBackRounded from '@mui/icons-material/ArrowBackRounded';
import CalendarTodayOutlined from '@mui/icons-material/CalendarTodayOutlined';
import CloseRounded from '@mui/icons-material/CloseRounded';
import LabelOutlined from '@mui/icons-material/LabelOutlined';
import ButtonBase from '@mui/material/ButtonBase';
import Tooltip from '@mui/material/Tooltip';
import { type MouseEvent, type ReactNode, useContext, useEffect } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import { usePhoneLayout } from '../../ui_common/look/use_phone_layout.tsx';
import { usePageFrame } from '../../ui_common/pages/page_frame.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { editNoteDate, editNoteTag } from '../attributes/edit_note_attributes.tsx';
import { noteDateLabel } from '../attributes/note_date_texts.ts';
import type { Note } from '../store/note.ts';
import { type NoteEditorProps, NoteEditorState } from './note_editor.ts';
import { NoteEditor, noteColors } from './note_editor.tsx';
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
  const { note } = editor.note;
  return (
    <div className={styles.page} style={noteColors(note?.colorValue ?? 0)}>
      <header className={styles.header}>
        {isPhone && (
          <CvAppBarActionButton
            icon={<ArrowBackRounded />}
            tooltip="返回"
            size={44}
            iconSize={24}
            onClick={frame.leave}
          />
        )}
        <h1 className={styles.title}>
          <span className={styles.verb}>编辑</span>笔记
        </h1>
        {note && !note.isUnreadable && <NoteChips note={note} />}
        {!isPhone && (
          <CvAppBarActionButton icon={<CloseRounded />} tooltip="关闭" iconSize={24} onClick={frame.leave} />
        )}
      </header>
      <div className={isPhone ? styles.card : styles.body}>
        <NoteEditor editor={editor} isWide={!isPhone} />
      </div>
    </div>
  );
}

function NoteChips({ note }: { readonly note: Note }) {
  const services = useContext(ServicesContext);
  const { today } = services.get(deviceKey).clock;
  return (
    <>
      <NoteChip
        label={note.date ? '编辑笔记日期' : '设置笔记日期'}
        value={noteDateLabel(note, today)}
        icon={<CalendarTodayOutlined />}
        onClick={({ currentTarget }) => editNoteDate(services, note, currentTarget)}
      />
      <NoteChip
        label={note.tag === '' ? '添加标签' : '编辑笔记标签'}
        value={note.tag}
        icon={<LabelOutlined />}
        onClick={() => editNoteTag(services, note)}
      />
    </>
  );
}

interface NoteChipProps {
  readonly label: string;
  /** Shown in place of the icon, unless it is empty. */
  readonly value: string;
  readonly icon: ReactNode;
  readonly onClick: (event: MouseEvent<HTMLElement>) => void;
}

function NoteChip({ label, value, icon, onClick }: NoteChipProps) {
  return (
    <Tooltip title={value === '' ? label : `${label}：${value}`}>
      <ButtonBase
        aria-label={value === '' ? label : `${label}，${value}`}
        onClick={onClick}
        className={styles.chip}
      >
        {value === '' ? icon : <span className={styles.value}>{value}</span>}
      </ButtonBase>
    </Tooltip>
  );
}
