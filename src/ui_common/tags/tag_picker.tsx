/*
 * Draws the sheet in which tags are searched, chosen, created and managed. The state object holds
 * the query, the selection and the busy flag; the component reads them while rendering and hands
 * presses, typing and buttons back to its methods. An answer leaves through the close callback as
 * a list of keys, while null closes the sheet without one. The options select the mode: managing,
 * several tags confirmed together, or one tag answered by its press.
 */
import CheckCircleRounded from '@mui/icons-material/CheckCircleRounded';
import CloseRounded from '@mui/icons-material/CloseRounded';
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import EditRounded from '@mui/icons-material/EditRounded';
import LabelOffOutlined from '@mui/icons-material/LabelOffOutlined';
import LabelOutlined from '@mui/icons-material/LabelOutlined';
import Button from '@mui/material/Button';
import { useCallback } from 'react';
import { EmptyState } from '../cards/empty_state.tsx';
import { type Close, presenterKey } from '../dialogs/presenter.ts';
import { toastCenterKey } from '../feedback/toast_center.ts';
import { isEnter } from '../keyboard/enter_key.ts';
import type { Anchor } from '../menus/menu_place.ts';
import { SearchField } from '../pickers/search_field.tsx';
import { CvAppBarActionButton } from '../rows/cv_app_bar_action_button.tsx';
import { useTouchScreen } from '../segments/use_touch_screen.tsx';
import { useService } from '../state/services_context.tsx';
import { useViewState } from '../state/use_view_state.tsx';
import { CreateTagEntry } from './create_tag_entry.tsx';
import { TagChipGrid } from './tag_chip_grid.tsx';
import styles from './tag_picker.module.css';
import { type TagPickerOptions, TagPickerState } from './tag_picker.ts';
import type { TagPickerItem } from './tag_picker_item.ts';

export interface TagPickerProps extends TagPickerOptions {
  readonly title: string;
  readonly showCounts?: boolean | undefined;
  readonly useTagColors?: boolean | undefined;
  /**
   * An empty list is an answer too, meaning no tags; only null means that nothing was decided.
   */
  readonly close: Close<readonly string[]>;
}

/** Tags to choose from, to create and to change. Shown by `showTagPicker`. */
export function TagPicker({ title, showCounts, useTagColors, ...props }: TagPickerProps) {
  // The state knows close as onChoose, so it is taken out before the remaining options are passed
  // on.
  const { close, ...options } = props;
  const { manages = false, multiple = false, onCreate, onEdit, onRename, onDelete } = options;
  const presenter = useService(presenterKey);
  const toasts = useService(toastCenterKey);
  const picker = useViewState(TagPickerState, { ...options, presenter, toasts, onChoose: close });
  const isTouch = useTouchScreen();
  const { query, shownTags, newName, isBusy } = picker;

  // Serves the long press and, while managing, the plain press as well. The caller's own editor
  // goes first; otherwise a menu at the chip offers whichever of renaming and deleting the caller
  // supports.
  async function edit(tag: TagPickerItem, chip: Anchor): Promise<void> {
    if (onEdit) return picker.edit(tag);
    const rename = { value: () => picker.rename(tag), label: '重命名', icon: EditRounded };
    const remove = { value: () => picker.delete(tag), label: '删除', icon: DeleteOutlineRounded };
    const entries = [...(onRename ? [rename] : []), ...(onDelete ? [{ ...remove, destructive: true }] : [])];
    // The entries carry functions as their values, so nothing runs until the menu has answered.
    // Renaming therefore opens its dialog after the menu, and a menu left without a choice does
    // nothing.
    const chosen = await presenter.showAnchoredMenu([{ title: tag.label, entries }], chip, menuPlace);
    await chosen?.();
  }

  // Without any of the three callbacks the grid gets no onEdit, so its chips neither announce nor
  // react to a long press, and the hint above them is left out.
  const canEdit = [onEdit, onRename, onDelete].some(Boolean);
  return (
    <div ref={useSteadyHeight()} className={styles.picker}>
      <header className={styles.header}>
        <div>
          <h2>{title}</h2>
          <p>{manages ? '点按标签可重命名或删除' : multiple ? '可多选，完成后确认' : '点选即保存'}</p>
        </div>
        <Status picker={picker} manages={manages} />
        <CvAppBarActionButton icon={<CloseRounded />} tooltip="关闭" onClick={() => close(null)} />
      </header>
      <SearchField
        hint={onCreate ? '搜索或输入新标签名' : '搜索标签'}
        value={query}
        onChange={text => picker.search(text)}
        // The keyboard of a phone would cover the tags.
        autoFocus={!isTouch}
        inputProps={{ onKeyDown: event => isEnter(event) && picker.newName !== '' && picker.create() }}
      />
      <p className={styles.info} role="status">
        {shownTags.length > 0 ? `${shownTags.length} 个标签` : '0 个结果'}
        {canEdit && picker.count > 0 && (
          <span>{(isTouch ? '长按' : '右键') + (onEdit ? '编辑' : '管理')}</span>
        )}
      </p>
      <div className={styles.tags}>
        <TagChipGrid
          items={shownTags}
          highlight={query}
          showCounts={showCounts}
          showZeroCounts={manages}
          useTagColors={useTagColors}
          tileWidth={100}
          spacing={8}
          align="start"
          onPress={manages ? edit : tag => picker.press(tag)}
          onEdit={canEdit ? edit : undefined}
        />
        {newName !== '' && (
          <CreateTagEntry name={newName} onClick={isBusy ? undefined : () => picker.create()} />
        )}
        {shownTags.length === 0 && newName === '' && (
          <NothingFound isEmpty={picker.count === 0} canCreate={onCreate !== undefined} />
        )}
      </div>
      <Buttons picker={picker} manages={manages} multiple={multiple} onClose={() => close(null)} />
    </div>
  );
}

const menuPlace = { alignStart: true, maxHeight: 200 };

/**
 * The parts do not subscribe to the picker themselves. They read its current values when TagPicker
 * renders again, so they must stay below it.
 */
interface PartProps {
  readonly picker: TagPickerState;
  readonly manages: boolean;
}

function Status({ picker, manages }: PartProps) {
  // Chosen keys that no listed tag has are counted too, so this can be more than the number of
  // chips that look chosen.
  const { selectedCount } = picker;
  const Icon = selectedCount > 0 ? CheckCircleRounded : LabelOutlined;
  return (
    <span className={styles.status}>
      <Icon />
      {manages ? `共 ${picker.count} 个` : `${selectedCount} 已选`}
    </span>
  );
}

interface NothingFoundProps {
  /** Whether there is no tag at all yet. */
  readonly isEmpty: boolean;
  readonly canCreate: boolean;
}

/**
 * Drawn only when there is neither a chip nor an entry for a new tag. With creation allowed, an
 * unmatched new name gets that entry instead of this.
 */
function NothingFound({ isEmpty, canCreate }: NothingFoundProps) {
  return (
    <EmptyState
      icon={LabelOffOutlined}
      text={isEmpty ? '暂无标签' : '暂无匹配标签'}
      hint={isEmpty ? (canCreate ? '输入名称即可新建' : undefined) : '换个关键词试试'}
    />
  );
}

interface ButtonsProps extends PartProps {
  readonly multiple: boolean;
  readonly onClose: () => void;
}

/**
 * The buttons that answer are disabled while a tag is being created, since the state would ignore
 * them then.
 */
function Buttons({ picker, manages, multiple, onClose }: ButtonsProps) {
  const { selectedCount, isBusy } = picker;
  // Here 清空 does not merely unmark the chips: it answers with the empty list at once, without
  // waiting for 确定.
  if (multiple) {
    return (
      <div className={styles.buttons}>
        <Button variant="outlined" disabled={isBusy} onClick={() => picker.clear()}>
          清空
        </Button>
        <Button variant="contained" disabled={isBusy} onClick={() => picker.confirm()}>
          {selectedCount > 0 ? `确定（已选 ${selectedCount}）` : '确定'}
        </Button>
      </div>
    );
  }
  // A press on a tag is already the answer here, so there is no confirm button. With a tag chosen,
  // the one button clears it and answers with an empty list; otherwise it closes with null, which
  // changes nothing.
  return (
    <div className={styles.buttons}>
      {selectedCount > 0 && !manages ? (
        <Button
          variant="outlined"
          startIcon={<LabelOffOutlined />}
          disabled={isBusy}
          onClick={() => picker.clear()}
        >
          清除当前标签
        </Button>
      ) : (
        <Button onClick={onClose}>{manages ? '完成' : '取消'}</Button>
      )}
    </div>
  );
}

/**
 * Keeps the height of the sheet, so that a search that finds less does not make it smaller under the finger. Only the
 * keyboard does.
 */
function useSteadyHeight() {
  // The empty dependency list keeps this the same function, so React calls it when the box is
  // attached and not after each render. The height is thus the one of the first layout, before any
  // search.
  return useCallback((box: HTMLElement | null) => {
    // React passes null when the box is removed.
    if (box) box.style.height = `${box.offsetHeight}px`;
  }, []);
}
