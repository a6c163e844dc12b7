/*
 * Builds the choices for one note as entries that pair a label and an icon with the function to
 * run, and offers them as a sectioned menu, a sheet or the two sides of a swipe. The menu and the
 * sheet hand back the function of the chosen entry, so showNoteMenu just calls it with the
 * services and the note. Both ways in read the note by its id from the note manager and offer
 * nothing when it is gone. Star and lock entries are made from the note as it is; entries that
 * don't depend on it are constants, copied where a surface wants another label.
 */
import CalendarTodayOutlined from '@mui/icons-material/CalendarTodayOutlined';
import ChecklistRounded from '@mui/icons-material/ChecklistRounded';
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import DriveFileMoveOutlined from '@mui/icons-material/DriveFileMoveOutlined';
import EditOutlined from '@mui/icons-material/EditOutlined';
import LabelOutlined from '@mui/icons-material/LabelOutlined';
import LockOpenOutlined from '@mui/icons-material/LockOpenOutlined';
import LockOutlined from '@mui/icons-material/LockOutlined';
import PaletteOutlined from '@mui/icons-material/PaletteOutlined';
import StarBorderRounded from '@mui/icons-material/StarBorderRounded';
import StarRounded from '@mui/icons-material/StarRounded';
import type { Services } from '../../app_state/services.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { type Color, cssColor } from '../../ui_common/look/color.ts';
import { ActionSheet } from '../../ui_common/menus/action_sheet.tsx';
import type { Point } from '../../ui_common/menus/menu_place.ts';
import type { MenuSection } from '../../ui_common/menus/menu_section.ts';
import type { SegmentIcon } from '../../ui_common/segments/segment.tsx';
import type { SwipeAction } from '../../ui_common/swipe/swipe_cell.tsx';
import { openNote } from '../editor/open_note_page.ts';
import { moveNotesToChosenGroup } from '../organise/move_notes.tsx';
import type { Note } from '../store/note.ts';
import { noteManagerKey } from '../store/note_manager.ts';
import { changeNoteColor, editNoteDate, editNoteTag } from './edit_note_attributes.tsx';
import { deleteNoteWithConfirm, toggleNoteLock, toggleNoteStar } from './note_actions.ts';

/** What the page that lists the note does itself. */
interface NoteListActions {
  /** Shows the note beside the list, in place of a page of its own. */
  readonly show?: ((noteId: string) => unknown) | undefined;
  /** Starts choosing several notes, this one first. */
  readonly select?: ((noteId: string) => unknown) | undefined;
  /** Moves all chosen notes, where this one is among them. The rest of the menu is for this note alone. */
  readonly moveChosen?: (() => unknown) | undefined;
}

type NoteAction = (services: Services, note: Note) => unknown;

interface NoteEntry {
  readonly label: string;
  readonly icon: SegmentIcon;
  readonly iconColor?: Color;
  readonly destructive?: boolean;
  readonly value: NoteAction;
}

/** What can be done with a note without opening it: a menu where it was pressed, or a sheet on phones. */
export async function showNoteMenu(
  services: Services,
  noteId: string,
  place: Point | 'sheet',
  list: NoteListActions = {},
): Promise<void> {
  const note = services.get(noteManagerKey).getNoteById(noteId);
  if (!note) return;
  const presenter = services.get(presenterKey);
  // Either way the answer is the `value` of the chosen entry, a NoteAction, not an id that would
  // have to be looked up again.
  const run =
    place === 'sheet'
      ? await presenter.showAdaptiveFormSheet<NoteAction>(note.title || '无标题', close => (
          <ActionSheet entries={sheetEntries(note, list)} onChoose={close} />
        ))
      : await presenter.showSectionedMenu(menuSections(note, list), place);
  // The note handed over is the one read before the menu opened. A toggle therefore does what its
  // label said: under 取消星标 `isStar` was true, so false is stored even if the star has changed
  // meanwhile.
  await run?.(services, note);
}

/** The actions of `<SwipeCell {...noteSwipeActions(services, noteId)}>` around the row of a note on phones. */
export function noteSwipeActions(services: Services, noteId: string) {
  // Returns a function, not a list, so the note is read when the actions are asked for and a label
  // such as 解锁 fits its state at that time.
  const actions = (entriesOf: (note: Note) => readonly NoteEntry[]) => (): readonly SwipeAction[] => {
    const note = services.get(noteManagerKey).getNoteById(noteId);
    if (!note) return [];
    // An entry without `iconColor`, such as deleteEntry, gets red here.
    return entriesOf(note).map(({ label, icon, iconColor = red, value }) => ({
      label,
      icon,
      color: cssColor(iconColor),
      run: () => value(services, note),
    }));
  };
  return {
    startActions: actions(note => [lockEntry(note), { ...dateEntry, label: '日期' }, deleteEntry]),
    endActions: actions(note => [starEntry(note), colorEntry, tagEntry]),
  };
}

/**
 * The entries below read these colours while the module loads, so this line has to stay above
 * them. noteSwipeActions may stand higher up, as it reads `red` only when called.
 */
const [amber, blue, teal, orange, purple, red] = [
  0xffffc107, 0xff2196f3, 0xff009688, 0xffff9800, 0xff9c27b0, 0xfff44336,
];

const tagEntry: NoteEntry = { label: '标签', icon: LabelOutlined, iconColor: teal, value: editNoteTag };
const colorEntry: NoteEntry = {
  label: '颜色',
  icon: PaletteOutlined,
  iconColor: blue,
  value: changeNoteColor,
};
const dateEntry: NoteEntry = {
  label: '设置日期',
  icon: CalendarTodayOutlined,
  iconColor: purple,
  value: (services, note) => editNoteDate(services, note),
};
const deleteEntry: NoteEntry = {
  label: '删除',
  icon: DeleteOutlineRounded,
  destructive: true,
  // Passes no message, so the question names the note by its title, or 无标题 without one.
  value: (services, note) => deleteNoteWithConfirm(services, note),
};

/**
 * The label tells what a press will do, but the icon shows the present state: a full star for a
 * starred note.
 */
function starEntry({ isStar }: Note): NoteEntry {
  return {
    label: isStar ? '取消星标' : '星标',
    icon: isStar ? StarRounded : StarBorderRounded,
    iconColor: amber,
    value: toggleNoteStar,
  };
}

/**
 * Here both label and icon tell what a press will do: a locked note gets 解锁 and an open lock.
 */
function lockEntry({ isLock }: Note): NoteEntry {
  return {
    label: isLock ? '解锁' : '加锁',
    icon: isLock ? LockOpenOutlined : LockOutlined,
    iconColor: orange,
    // `isOpen` is left at false, so unlocking from a list asks for proof of identity first.
    value: (services, note) => toggleNoteLock(services, note),
  };
}

/**
 * With `moveChosen` the move covers the whole selection and the pressed note is not passed on.
 * 批量整理 appears only where the page gives `select`.
 */
function placeEntries({ select, moveChosen }: NoteListActions): readonly NoteEntry[] {
  const move: NoteEntry = {
    label: moveChosen ? '移动已选便签到分组' : '移动到分组',
    icon: DriveFileMoveOutlined,
    value: (services, note) => (moveChosen ? moveChosen() : moveNotesToChosenGroup(services, [note])),
  };
  return select
    ? [move, { label: '批量整理', icon: ChecklistRounded, value: (_, { id }) => select(id) }]
    : [move];
}

function menuSections(note: Note, list: NoteListActions): readonly MenuSection<NoteAction>[] {
  const edit: NoteEntry = {
    label: '编辑',
    icon: EditOutlined,
    // With `list.show` the page can show the note beside its list; without it, openNote gets
    // undefined.
    value: (services, { id }) => openNote(services, id, list.show),
  };
  return [
    { entries: [...placeEntries(list), tagEntry, starEntry(note), lockEntry(note), colorEntry] },
    { entries: [edit, deleteEntry] },
  ];
}

/**
 * Has no entry for editing, but one for the date, which menuSections lacks. Spreading makes
 * copies, so the longer labels here don't reach the shared constants.
 */
function sheetEntries(note: Note, list: NoteListActions): readonly NoteEntry[] {
  const star = starEntry(note);
  return [
    ...placeEntries(list),
    note.isStar ? star : { ...star, label: '添加星标' },
    { ...colorEntry, label: '更改颜色' },
    { ...tagEntry, label: '设置标签' },
    dateEntry,
    lockEntry(note),
    deleteEntry,
  ];
}
