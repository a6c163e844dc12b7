/*
 * Draws the formatting toolbar of a note and passes each choice on to the editor, which holds the
 * state: the controls read the selection's styles from it while drawing and keep none themselves.
 * Toggles act at once, whereas size, alignment and colour first wait for a menu or dialog. In
 * those three, a dismissed choice changes nothing, and the usual look is stored by taking the
 * attribute away.
 */
import ArrowDropDownRounded from '@mui/icons-material/ArrowDropDownRounded';
import CheckRounded from '@mui/icons-material/CheckRounded';
import FormatAlignCenterRounded from '@mui/icons-material/FormatAlignCenterRounded';
import FormatAlignJustifyRounded from '@mui/icons-material/FormatAlignJustifyRounded';
import FormatAlignLeftRounded from '@mui/icons-material/FormatAlignLeftRounded';
import FormatAlignRightRounded from '@mui/icons-material/FormatAlignRightRounded';
import FormatBoldRounded from '@mui/icons-material/FormatBoldRounded';
import FormatColorFillRounded from '@mui/icons-material/FormatColorFillRounded';
import FormatColorTextRounded from '@mui/icons-material/FormatColorTextRounded';
import FormatItalicRounded from '@mui/icons-material/FormatItalicRounded';
import FormatListBulletedRounded from '@mui/icons-material/FormatListBulletedRounded';
import FormatListNumberedRounded from '@mui/icons-material/FormatListNumberedRounded';
import FormatUnderlinedRounded from '@mui/icons-material/FormatUnderlinedRounded';
import FullscreenExitRounded from '@mui/icons-material/FullscreenExitRounded';
import FullscreenRounded from '@mui/icons-material/FullscreenRounded';
import RedoRounded from '@mui/icons-material/RedoRounded';
import SearchRounded from '@mui/icons-material/SearchRounded';
import StrikethroughSRounded from '@mui/icons-material/StrikethroughSRounded';
import UndoRounded from '@mui/icons-material/UndoRounded';
import type { CSSProperties, MouseEvent } from 'react';
import { presenterKey } from '../../../ui_common/dialogs/presenter.ts';
import { cssColor } from '../../../ui_common/look/color.ts';
import { optionSections } from '../../../ui_common/menus/option_sections.ts';
import { ScrollEdgeRow } from '../../../ui_common/segments/scroll_edge_row.tsx';
import { useService } from '../../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../../ui_common/state/use_notifier.tsx';
import { showColorPickerDialog } from '../../attributes/show_color_picker_dialog.tsx';
import type { NoteEditorState } from '../note_editor.ts';
import styles from './note_toolbar.module.css';
import {
  alignments,
  colourText,
  currentAlignment,
  fontSizeLabel,
  fontSizes,
  isAttributeActive,
  readSelectionColour,
  usualFontSize,
} from './selection_style.ts';
import { ToolbarButton } from './toolbar_button.tsx';

export interface FullScreen {
  readonly isOn: boolean;
  readonly toggle: () => void;
}

interface NoteToolbarProps {
  readonly editor: NoteEditorState;
  /** Whether there is a button for the search, too, which a phone has in its menu. */
  readonly isWide: boolean;
  /**
   * Has an effect only together with `isWide`; a narrow toolbar leaves the button out even when
   * this is given.
   */
  readonly fullScreen?: FullScreen | undefined;
}

/**
 * Attribute name, value, label and icon, in the order in which `toggle` takes them apart. `as
 * const` keeps them as fixed tuples, so that the name and the icon do not merge into one union
 * type.
 */
const toggles = [
  ['bold', true, '粗体', FormatBoldRounded],
  ['italic', true, '斜体', FormatItalicRounded],
  ['underline', true, '下划线', FormatUnderlinedRounded],
  ['strike', true, '删除线', StrikethroughSRounded],
] as const;

/**
 * Both entries set the same attribute and differ only in its value, so the value has to go along
 * with the name to the active check and to `editor.toggle`.
 */
const lists = [
  ['list', 'bullet', '无序列表', FormatListBulletedRounded],
  ['list', 'ordered', '有序列表', FormatListNumberedRounded],
] as const;

/**
 * Needs an entry for each value in `alignments` and for whatever `currentAlignment` returns, since
 * both are used to look up an icon here.
 */
const alignmentLooks = {
  left: { label: '左对齐', icon: FormatAlignLeftRounded },
  center: { label: '居中', icon: FormatAlignCenterRounded },
  right: { label: '右对齐', icon: FormatAlignRightRounded },
  justify: { label: '两端对齐', icon: FormatAlignJustifyRounded },
};

/** The toolbar with what can be done with the selected text. */
export function NoteToolbar({ editor, isWide, fullScreen }: NoteToolbarProps) {
  // The styles and the undo state are plain reads from the editor, so this subscription is what
  // ties the drawing to their changes.
  useNotifier(editor.toolbarRevision);
  // When there is nothing to undo or redo, the button below gets `undefined` in place of a
  // handler.
  const { canUndo, canRedo } = editor;
  // Serves `toggles` and `lists` alike. The label is the key because the attribute name would
  // occur twice among the lists.
  const toggle = ([name, value, label, Icon]: (typeof toggles)[number] | (typeof lists)[number]) => (
    <ToolbarButton
      key={label}
      label={label}
      active={isAttributeActive(editor.styles, name, value)}
      onClick={() => editor.toggle(name, value)}
    >
      <Icon />
    </ToolbarButton>
  );
  return (
    <div role="toolbar" aria-label="文字格式" className={styles.toolbar}>
      {isWide && (
        <ToolbarButton label="查找当前便签内容" onClick={() => editor.find.open()}>
          <SearchRounded />
        </ToolbarButton>
      )}
      <ScrollEdgeRow hasArrows>
        {isWide && fullScreen && (
          <>
            <ToolbarButton label={fullScreen.isOn ? '退出全屏' : '全屏编辑'} onClick={fullScreen.toggle}>
              {fullScreen.isOn ? <FullscreenExitRounded /> : <FullscreenRounded />}
            </ToolbarButton>
            <Divider />
          </>
        )}
        <ToolbarButton label="撤销" onClick={canUndo ? () => editor.undo() : undefined}>
          <UndoRounded />
        </ToolbarButton>
        <ToolbarButton label="重做" onClick={canRedo ? () => editor.redo() : undefined}>
          <RedoRounded />
        </ToolbarButton>
        <Divider />
        <FontSizeMenu editor={editor} />
        {toggles.map(toggle)}
        <Divider />
        <AlignmentMenu editor={editor} />
        {lists.map(toggle)}
        <Divider />
        <ColorButton editor={editor} name="color" />
        <ColorButton editor={editor} name="background" />
      </ScrollEdgeRow>
    </div>
  );
}

function Divider() {
  return <span className={styles.divider} />;
}

interface ControlProps {
  readonly editor: NoteEditorState;
}

function FontSizeMenu({ editor }: ControlProps) {
  const presenter = useService(presenterKey);
  // A text, not a number, which is why the sizes are turned into strings before they are compared
  // with it.
  const current = fontSizeLabel(editor.styles);

  async function choose({ currentTarget }: MouseEvent<HTMLElement>): Promise<void> {
    const sizes = fontSizes.map(size => ({
      value: String(size),
      label: String(size),
      icon: String(size) === current ? CheckRounded : undefined,
      // React reads a bare number as pixels, so each sample appears in the size that it offers.
      trailing: () => <span style={{ fontSize: size }}>示例</span>,
    }));
    const chosen = await presenter.showAnchoredMenu(optionSections(sizes, current), currentTarget);
    // Null means that nothing was chosen. The usual size is passed as null, which removes the
    // attribute, so such text stays free of any size; another size, say 20, goes in as the number
    // 20, not as the menu's string.
    if (chosen !== null) editor.format('size', Number(chosen) === usualFontSize ? null : Number(chosen));
  }

  return (
    <ToolbarButton label="字号" active={current !== String(usualFontSize)} isMenu onClick={choose}>
      {current}
      <ArrowDropDownRounded className={styles.arrow} />
    </ToolbarButton>
  );
}

function AlignmentMenu({ editor }: ControlProps) {
  const presenter = useService(presenterKey);
  const current = currentAlignment(editor.styles);
  const Icon = alignmentLooks[current].icon;

  async function choose({ currentTarget }: MouseEvent<HTMLElement>): Promise<void> {
    // Each option becomes its value together with the label and icon of its look, the form in
    // which `optionSections` gets them.
    const options = alignments.map(value => ({ value, ...alignmentLooks[value] }));
    const chosen = await presenter.showAnchoredMenu(optionSections(options, current), currentTarget);
    // Left is how text stands without the attribute, so choosing it removes `align` instead of
    // storing a value.
    if (chosen !== null) editor.format('align', chosen === 'left' ? null : chosen);
  }

  return (
    <ToolbarButton label="对齐" active={current !== 'left'} isMenu onClick={choose}>
      <Icon />
      <ArrowDropDownRounded className={styles.arrow} />
    </ToolbarButton>
  );
}

/**
 * `name` does double duty: it is the attribute in the document and also the key of a class in the
 * style module, so renaming one means renaming the other.
 */
function ColorButton({ editor, name }: ControlProps & { readonly name: 'color' | 'background' }) {
  const presenter = useService(presenterKey);
  const color = readSelectionColour(editor.styles, name);
  // Without a colour the custom property is not set at all. The cast is needed because
  // `CSSProperties` does not know custom properties.
  const style = color === null ? {} : ({ '--chosen': cssColor(color) } as CSSProperties);
  const Icon = name === 'color' ? FormatColorTextRounded : FormatColorFillRounded;

  async function choose(): Promise<void> {
    const chosen = await showColorPickerDialog(presenter);
    // Two kinds of nothing are told apart here: no result leaves the text as it is, while a result
    // whose colour is null takes the colour away. Testing only the colour would mix up the two.
    if (chosen) editor.format(name, chosen.color === null ? null : colourText(chosen.color));
  }

  return (
    <ToolbarButton
      label={name === 'color' ? '文字颜色' : '文字背景色'}
      active={color !== null}
      onClick={choose}
    >
      <span className={`${styles.colors} ${styles[name]}`} style={style}>
        <Icon className={styles.symbol} />
        <span className={styles.bar} />
      </span>
    </ToolbarButton>
  );
}
