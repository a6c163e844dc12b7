/*
 * Draws a chip for each tag name, with a radio row above them that stands for having no preset
 * list. The stored list is read anew on each render and turned into ids; a press works out the
 * next list from those ids and stores it, so no selection is kept in the component itself.
 */
import { todoTagManagerKey } from '../../todos/store/todo_tag_manager.ts';
import { mergeTagsByName } from '../../todos/tags/tag_picker_items.ts';
import { RadioRow } from '../../ui_common/rows/radio_row.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { TagChipGrid } from '../../ui_common/tags/tag_chip_grid.tsx';
import { keysOf, type TagPickerItem } from '../../ui_common/tags/tag_picker_item.ts';
import { presetTags, setPresetTags } from './preset_tags.ts';
import { useSettings } from './setting_rows.tsx';
import styles from './todo_tag_popup.module.css';

interface TodoTagPopupProps {
  readonly onLastUsedChosen: () => void;
}

/** Lets the user choose the tags of new todos. Each choice is stored at once. */
export function TodoTagPopup({ onLastUsedChosen }: TodoTagPopupProps) {
  const settings = useSettings();
  const tags = useService(todoTagManagerKey);
  useNotifier(tags.revision);
  const preset = presetTags(settings, tags);
  const chosenIds = preset?.map(({ id }) => id) ?? [];
  // Tags of one name share a chip, which counts as chosen as soon as one of its keys is in the
  // stored list.
  const isChosen = (item: TagPickerItem) => keysOf(item).some(key => chosenIds.includes(key));
  const items = mergeTagsByName(tags.tags).map(item => ({ ...item, selected: isChosen(item) }));

  function toggle(item: TagPickerItem) {
    // Dropping all keys of the chip, not just item.key, keeps a chip from staying selected through
    // another tag of the same name.
    const others = chosenIds.filter(id => !keysOf(item).includes(id));
    setPresetTags(settings, isChosen(item) ? others : [...others, item.key]);
  }

  return (
    <div className={styles.popup}>
      <RadioRow title="上次使用" selected={!preset} onChange={onLastUsedChosen} />
      {items.length > 0 ? (
        <TagChipGrid items={items} useTagColors tileWidth={72} align="start" onPress={toggle} />
      ) : (
        <p className={styles.empty}>暂无标签</p>
      )}
    </div>
  );
}
