/*
 * Draws the bar of a note's attributes and actions in two layouts, one for wide windows and one
 * for phones, out of shared small controls. The controls take the note as a prop and pass it, with
 * the services, to functions that edit it; saving, deleting and inserting the time go through the
 * editor instead. Labels that depend on the time or on the groups subscribe to a notifier, so they
 * change even when the note does not.
 */
import AccessTimeRounded from '@mui/icons-material/AccessTimeRounded';
import CalendarTodayOutlined from '@mui/icons-material/CalendarTodayOutlined';
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import FolderOutlined from '@mui/icons-material/FolderOutlined';
import LabelOutlined from '@mui/icons-material/LabelOutlined';
import LockOpenOutlined from '@mui/icons-material/LockOpenOutlined';
import LockOutlined from '@mui/icons-material/LockOutlined';
import PaletteOutlined from '@mui/icons-material/PaletteOutlined';
import SaveOutlined from '@mui/icons-material/SaveOutlined';
import StarBorderRounded from '@mui/icons-material/StarBorderRounded';
import StarRounded from '@mui/icons-material/StarRounded';
import TextFieldsRounded from '@mui/icons-material/TextFieldsRounded';
import ButtonBase from '@mui/material/ButtonBase';
import { type MouseEvent, type ReactNode, useContext } from 'react';
import { deviceKey, tickerKey } from '../../../app_state/device_services.ts';
import { noteGroupsKey } from '../../../groups/store/entity_group_store.ts';
import { Hint } from '../../../ui_common/hints/hint.tsx';
import { cssColor } from '../../../ui_common/look/color.ts';
import { DropdownField } from '../../../ui_common/segments/dropdown_field.tsx';
import { ScrollEdgeRow } from '../../../ui_common/segments/scroll_edge_row.tsx';
import { ServicesContext, useService } from '../../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../../ui_common/state/use_notifier.tsx';
import {
  changeNoteColor,
  chooseNoteGroup,
  editNoteDate,
  editNoteTag,
} from '../../attributes/edit_note_attributes.tsx';
import { toggleNoteLock, toggleNoteStar } from '../../attributes/note_actions.ts';
import { noteDateLabel } from '../../attributes/note_date_texts.ts';
import { effectiveGroupOfNote } from '../../attributes/note_group.ts';
import type { Note } from '../../store/note.ts';
import type { NoteEditorState } from '../note_editor.ts';
import { ToolbarButton } from '../toolbar/toolbar_button.tsx';
import { CharacterCounter } from './character_counter.tsx';
import { NoteMoreButton } from './note_more_button.tsx';
import styles from './note_status_bar.module.css';
import { saveStateLabel } from './save_labels.ts';

/**
 * Both layouts need these two; the wide one adds whether the window is full screen.
 */
interface StatusBarProps {
  readonly editor: NoteEditorState;
  /**
   * Passed beside the editor, whose own editor.note.note can be missing, so the controls below
   * need no check for that.
   */
  readonly note: Note;
}

/** The status bar on a wide window, below the text: what the note is, and what can be done with it. */
export function WideStatusBar({ editor, note, isFullScreen }: StatusBarProps & { isFullScreen: boolean }) {
  // This component reads editor.note.isModified while rendering and does not subscribe to it.
  // Whoever renders the bar has to render it again when the note is changed or saved, or the save
  // button keeps its old state.
  const services = useContext(ServicesContext);
  return (
    <div className={styles.bar}>
      {isFullScreen && <TextFieldsRounded className={styles.sign} />}
      <CharacterCounter editor={editor} showsLimit={isFullScreen} />
      <span className={styles.divider} />
      {isFullScreen && <AccessTimeRounded className={styles.sign} />}
      <SaveState note={note} />
      <div className={styles.actions}>
        <ScrollEdgeRow hasArrows>
          {/* Always in its place: those beside it would move at each pause in typing. */}
          <ToolbarButton
            label="保存 (Ctrl+S)"
            onClick={editor.note.isModified ? () => editor.saveNow() : undefined}
          >
            <SaveOutlined className={editor.note.isModified ? styles.save : undefined} />
          </ToolbarButton>
          <DateControl note={note} />
          <InsertTimeButton editor={editor} label="插入当前时间" />
          <GroupChip note={note} />
          <Attribute
            label={note.tag === '' ? '添加标签' : '编辑标签'}
            value={note.tag}
            icon={<LabelOutlined />}
            onClick={() => editNoteTag(services, note)}
          />
          <Toggles note={note} />
          <ToolbarButton label="删除便签" onClick={() => editor.deleteNote()}>
            <DeleteOutlineRounded className={styles.delete} />
          </ToolbarButton>
        </ScrollEdgeRow>
      </div>
      <NoteMoreButton editor={editor} isWide />
    </div>
  );
}

/** The status bar on a phone, which has day and tag above the text. */
export function PhoneStatusBar({ editor, note }: StatusBarProps) {
  const services = useContext(ServicesContext);
  // The same hook serves the chip of the wide bar, so both layouts show the same path and colour
  // for a note.
  const { path, color } = useGroup(note);
  return (
    <div className={styles.bar}>
      <div className={styles.group}>
        <DropdownField
          label={path}
          semanticLabel={`便签分组：${path}`}
          look="compact"
          height={44}
          maxLines={1}
          dotColor={color}
          onClick={({ currentTarget }) => chooseNoteGroup(services, note, currentTarget)}
        />
      </div>
      <div className={styles.actions}>
        <ScrollEdgeRow startsAtEnd>
          <CharacterCounter editor={editor} compact />
          <Toggles note={note} />
          <InsertTimeButton editor={editor} label="插入时间" />
        </ScrollEdgeRow>
      </div>
    </div>
  );
}

/**
 * The label tells the last change relative to the current time, so it goes stale without any edit.
 */
function SaveState({ note }: { readonly note: Note }) {
  const { clock } = useService(deviceKey);
  const { minutes } = useService(tickerKey);
  // Bound to the minutes of the ticker: the label is worked out from the clock again as they pass.
  // Using the clock without this subscription would leave an old text standing until the next
  // render.
  const label = useNotifier(minutes, () => saveStateLabel(note.updatedAt, clock.instant));
  return <span className={styles.saved}>{label}</span>;
}

/**
 * Works like SaveState but follows the days, since its label depends on today's date and has to
 * change at midnight in a window left open.
 */
function DateControl({ note }: { readonly note: Note }) {
  const services = useContext(ServicesContext);
  const { clock } = useService(deviceKey);
  const { days } = useService(tickerKey);
  const label = useNotifier(days, () => noteDateLabel(note, clock.today));
  return (
    <Attribute
      label={note.date ? '编辑便签日期' : '设置便签日期'}
      value={label}
      icon={<CalendarTodayOutlined />}
      onClick={({ currentTarget }) => editNoteDate(services, note, currentTarget)}
    />
  );
}

/**
 * Resolves the path and colour of the group that a note counts to. It calls hooks itself, so
 * components must call it unconditionally at their top level.
 */
function useGroup(note: Note) {
  const services = useContext(ServicesContext);
  const groups = useService(noteGroupsKey);
  // The returned value is not needed. The call is there for the subscription, so that a change in
  // the groups renders the path and colour again although the note is the same object.
  useNotifier(groups.revision);
  // The group is worked out by effectiveGroupOfNote and not read from the note directly; path and
  // colour must both use this uuid to stay in step.
  const uuid = effectiveGroupOfNote(services, note);
  return { path: groups.groupDisplayPath(uuid), color: cssColor(groups.groupColor(uuid)) };
}

/**
 * The counterpart of the phone's DropdownField: it opens the same group choice, but shows the
 * colour on the folder icon instead of a dot.
 */
function GroupChip({ note }: { readonly note: Note }) {
  const services = useContext(ServicesContext);
  const { path, color } = useGroup(note);
  return (
    <Attribute
      label="便签分组"
      value={path}
      icon={<FolderOutlined style={{ color }} />}
      onClick={({ currentTarget }) => chooseNoteGroup(services, note, currentTarget)}
    />
  );
}

interface InsertTimeButtonProps {
  readonly editor: NoteEditorState;
  /**
   * Differs by layout: the wide bar says that it is the current time, the phone has a shorter
   * text.
   */
  readonly label: string;
}

function InsertTimeButton({ editor, label }: InsertTimeButtonProps) {
  return (
    <ToolbarButton label={label} onClick={() => editor.insertCurrentTime()}>
      <AccessTimeRounded />
    </ToolbarButton>
  );
}

/**
 * Star, lock and colour of the note. Whoever sees the text has proved that the note is theirs, and unlocks it without
 * another proof.
 */
function Toggles({ note }: { readonly note: Note }) {
  // The services go to each of the three actions along with the note; the buttons keep no state of
  // their own.
  const services = useContext(ServicesContext);
  // Icons and labels follow these two flags. The label names what a click will do, so a locked
  // note shows a closed lock labelled 解锁.
  const { isStar, isLock } = note;
  return (
    <>
      <ToolbarButton label={isStar ? '取消星标' : '添加星标'} onClick={() => toggleNoteStar(services, note)}>
        {isStar ? <StarRounded className={styles.starred} /> : <StarBorderRounded />}
      </ToolbarButton>
      <ToolbarButton
        label={isLock ? '解锁' : '加锁'}
        onClick={() => toggleNoteLock(services, note, { isOpen: true })}
      >
        {isLock ? <LockOutlined className={styles.locked} /> : <LockOpenOutlined />}
      </ToolbarButton>
      <ToolbarButton label="更改便签颜色" onClick={() => changeNoteColor(services, note)}>
        <PaletteOutlined />
      </ToolbarButton>
    </>
  );
}

/**
 * What the date, group and tag controls have in common.
 */
interface AttributeProps {
  /**
   * Names the action, and is also put before the value in the hint and in the accessible name.
   */
  readonly label: string;
  /** The text beside the icon. Empty: the icon stands alone. */
  readonly value: string;
  readonly icon: ReactNode;
  /**
   * Receives the event, since the date and group controls need its currentTarget to place what
   * they open.
   */
  readonly onClick: (event: MouseEvent<HTMLElement>) => void;
}

/**
 * Chooses between two looks by the value alone: a plain toolbar button when it is empty, otherwise
 * a chip with icon and text. A note without a tag thus takes only the room of an icon.
 */
function Attribute({ label, value, icon, onClick }: AttributeProps) {
  if (value === '') {
    return (
      <ToolbarButton label={label} onClick={onClick}>
        {icon}
      </ToolbarButton>
    );
  }
  // An aria-label replaces the visible text for screen readers, so it has to repeat the value.
  // With the tag 工作, the hint reads 编辑标签：工作 and the accessible name 编辑标签，工作.
  return (
    <Hint title={`${label}：${value}`}>
      <ButtonBase aria-label={`${label}，${value}`} onClick={onClick} className={styles.chip}>
        {icon}
        <span className={styles.value}>{value}</span>
      </ButtonBase>
    </Hint>
  );
}
