/*
 * Draws the bar above a note on phones: back, title, chips for date and tag, and the button for
 * more. The chips read the stored note and pass it to the date and tag editors, together with the
 * services from the context. A chip shows its value once there is one, and its icon until then.
 */
import ArrowBackRounded from '@mui/icons-material/ArrowBackRounded';
import CalendarTodayOutlined from '@mui/icons-material/CalendarTodayOutlined';
import LabelOutlined from '@mui/icons-material/LabelOutlined';
import ButtonBase from '@mui/material/ButtonBase';
import { type MouseEvent, type ReactNode, useContext } from 'react';
import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import { Hint } from '../../ui_common/hints/hint.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { editNoteDate, editNoteTag } from '../attributes/edit_note_attributes.tsx';
import { noteDateLabel } from '../attributes/note_date_texts.ts';
import type { Note } from '../store/note.ts';
import type { NoteEditorState } from './note_editor.ts';
import styles from './note_phone_header.module.css';
import { NoteMoreButton } from './status/note_more_button.tsx';

interface NotePhoneHeaderProps {
  readonly editor: NoteEditorState;
  readonly onBack: (() => unknown) | undefined;
}

/** The header above a note on phones, with day and tag: there is no room for them below the text. */
export function NotePhoneHeader({ editor, onBack }: NotePhoneHeaderProps) {
  // The outer `note` is the note being edited, the inner one its stored record, which may be null.
  // Without a readable record the chips are left out, but back and more stay within reach.
  const { note } = editor.note;
  return (
    <header className={styles.header}>
      <CvAppBarActionButton
        icon={<ArrowBackRounded />}
        tooltip="返回"
        size={44}
        iconSize={24}
        onClick={onBack}
      />
      <h1 className={styles.title}>
        <span className={styles.verb}>编辑</span>便签
      </h1>
      {note && !note.isUnreadable && <NoteChips note={note} />}
      <NoteMoreButton editor={editor} isWide={false} />
    </header>
  );
}

/**
 * A component apart from the header because it calls hooks, which must not depend on a condition:
 * the header mounts it only when there is a readable note.
 */
function NoteChips({ note }: { readonly note: Note }) {
  const services = useContext(ServicesContext);
  const { clock } = services.get(deviceKey);
  // The label depends on today's date as well as on the note, so it is worked out again when
  // `days` notifies; otherwise it could go stale in a note left open past midnight.
  const date = useNotifier(services.get(tickerKey).days, () => noteDateLabel(note, clock.today));
  return (
    <>
      <NoteChip
        label={note.date ? '编辑便签日期' : '设置便签日期'}
        value={date}
        icon={<CalendarTodayOutlined />}
        onClick={({ currentTarget }) => editNoteDate(services, note, currentTarget)}
      />
      <NoteChip
        label={note.tag === '' ? '添加标签' : '编辑标签'}
        value={note.tag}
        icon={<LabelOutlined />}
        onClick={() => editNoteTag(services, note)}
      />
    </>
  );
}

interface NoteChipProps {
  /**
   * Names the action, not the content. With the value "工作", the label "编辑标签" becomes "编辑标签：工作" in
   * the hint and "编辑标签，工作" for screen readers.
   */
  readonly label: string;
  /** Shown in place of the icon, unless it is empty. */
  readonly value: string;
  readonly icon: ReactNode;
  /**
   * Gets the event because the date editor is given the pressed element; the tag chip ignores it.
   */
  readonly onClick: (event: MouseEvent<HTMLElement>) => void;
}

function NoteChip({ label, value, icon, onClick }: NoteChipProps) {
  return (
    <Hint title={value === '' ? label : `${label}：${value}`}>
      <ButtonBase
        aria-label={value === '' ? label : `${label}，${value}`}
        onClick={onClick}
        className={styles.chip}
      >
        {value === '' ? icon : <span className={styles.value}>{value}</span>}
      </ButtonBase>
    </Hint>
  );
}
