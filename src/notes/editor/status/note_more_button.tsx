/*
 * Renders the button that opens a menu for the whole note, and runs what the user picks there. The
 * menu's entries carry functions as their values: the menu hands back the chosen one, and the
 * click handler calls it. Wide windows get one section for saving and exporting; phones get the
 * same entries together with search and deletion.
 */
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import ImageOutlined from '@mui/icons-material/ImageOutlined';
import MoreHorizRounded from '@mui/icons-material/MoreHorizRounded';
import MoreVertRounded from '@mui/icons-material/MoreVertRounded';
import SaveOutlined from '@mui/icons-material/SaveOutlined';
import SearchRounded from '@mui/icons-material/SearchRounded';
import TextSnippetOutlined from '@mui/icons-material/TextSnippetOutlined';
import { type MouseEvent, useContext } from 'react';
import type { Services } from '../../../app_state/services.ts';
import { presenterKey } from '../../../ui_common/dialogs/presenter.ts';
import type { MenuEntry, MenuSection } from '../../../ui_common/menus/menu_section.ts';
import { CvAppBarActionButton } from '../../../ui_common/rows/cv_app_bar_action_button.tsx';
import { ServicesContext } from '../../../ui_common/state/services_context.tsx';
import { exportNoteImage, showNoteExport } from '../../export/export_note.tsx';
import type { NoteEditorState } from '../note_editor.ts';
import { lastEditedLabel } from './save_labels.ts';

interface NoteMoreButtonProps {
  readonly editor: NoteEditorState;
  /** In the wide layout, the status bar has the rest. */
  readonly isWide: boolean;
}

/** Wide enough for the time of the last change to take one line. */
const widthOnPhones = 264;

/** The button 更多, with what can be done with the open note as a whole. */
export function NoteMoreButton({ editor, isWide }: NoteMoreButtonProps) {
  const services = useContext(ServicesContext);

  // The sections are built at each click, not at render, so the menu reflects whether the note is
  // modified at that moment.
  async function choose({ currentTarget }: MouseEvent<HTMLElement>): Promise<void> {
    const sections = isWide
      ? [{ entries: savingEntries(services, editor) }]
      : phoneSections(services, editor);
    // The menu is placed at the button itself, and the promise settles with the value of the
    // chosen entry.
    const run = await services.get(presenterKey).showAnchoredMenu(sections, currentTarget, {
      width: isWide ? undefined : widthOnPhones,
    });
    // Without a choice there is no function to run, and nothing happens.
    await run?.();
  }

  return (
    <CvAppBarActionButton
      icon={isWide ? <MoreHorizRounded /> : <MoreVertRounded />}
      tooltip="更多"
      aria-haspopup="menu"
      size={isWide ? 40 : 44}
      onClick={choose}
    />
  );
}

/**
 * The value of an entry is the action itself, so no switch over names is needed after the choice.
 */
type Entries = readonly MenuEntry<() => unknown>[];

/**
 * Shared by both layouts, so an entry added here appears on wide windows and on phones.
 */
function savingEntries(services: Services, editor: NoteEditorState): Entries {
  // Both are read once, as the menu is built. The exports keep this noteId even if the editor
  // changes while the menu is open.
  const { noteId, isModified } = editor.note;
  const save = { label: '保存', icon: SaveOutlined, iconColor: 0xff4caf50, value: () => editor.saveNow() };
  // Saving is offered only while there are changes; an unmodified note starts with the image
  // export.
  return [
    ...(isModified ? [save] : []),
    { label: '导出图片', icon: ImageOutlined, value: () => exportNoteImage(services, noteId) },
    {
      label: '导出 Markdown',
      icon: TextSnippetOutlined,
      value: () => showNoteExport(services, noteId, 'markdown'),
    },
    {
      label: '导出纯文本',
      icon: TextSnippetOutlined,
      value: () => showNoteExport(services, noteId, 'plainText'),
    },
  ];
}

/**
 * Puts search before the shared entries and deletion into a section of its own, away from them.
 * The first section is titled with the time of the last change, or with the label for null when
 * the editor has no note.
 */
function phoneSections(services: Services, editor: NoteEditorState): readonly MenuSection<() => unknown>[] {
  const find = { label: '查找当前便签内容', icon: SearchRounded, value: () => editor.find.open() };
  return [
    {
      title: lastEditedLabel(editor.note.note?.updatedAt ?? null),
      entries: [find, ...savingEntries(services, editor)],
    },
    {
      entries: [
        { label: '删除', icon: DeleteOutlineRounded, destructive: true, value: () => editor.deleteNote() },
      ],
    },
  ];
}
