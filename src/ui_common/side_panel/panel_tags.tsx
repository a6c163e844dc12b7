import { type ReactNode, useState } from 'react';
import { usePalette } from '../look/app_theme_provider.tsx';
import { PillChip } from '../rows/pill_chip.tsx';
import { TitledTooltip } from '../rows/titled_tooltip.tsx';
import { TagChipGrid } from '../tags/tag_chip_grid.tsx';
import type { TagPickerItem } from '../tags/tag_picker_item.ts';
import { PanelAddButton, PanelSection } from './panel_section.tsx';
import styles from './panel_tags.module.css';

interface PanelTagsProps {
  /** The tags of the panel. One without a colour gets the accent colour. */
  readonly tags: readonly TagPickerItem[];
  readonly onPress: (tag: TagPickerItem) => void;
  readonly onEdit: (tag: TagPickerItem) => void;
  /** The switch between one tag and several at once, where there is one. */
  readonly multiple?: { readonly isOn: boolean; readonly toggle: () => void } | undefined;
  readonly add?: { readonly label: string; readonly run: () => void } | undefined;
  /** How many tags are shown at first. The others come on demand. */
  readonly most?: number;
  readonly emptyText?: string;
  /** What stands above the tags. */
  readonly children?: ReactNode;
}

/** The tags of a side panel. */
export function PanelTags(props: PanelTagsProps) {
  const { tags, onPress, onEdit, multiple, add, most = tags.length, emptyText, children } = props;
  const { accent } = usePalette();
  const [showsAll, setShowsAll] = useState(false);
  const shown = (showsAll ? tags : tags.slice(0, most)).map(tag => ({ ...tag, color: tag.color ?? accent }));
  return (
    <PanelSection
      title="标签"
      actions={
        <>
          {multiple && (
            <TitledTooltip message={multiple.isOn ? '退出多选，保留第一个已选标签' : '多选标签'}>
              <span>
                <PillChip label="多选" selected={multiple.isOn} onClick={multiple.toggle} compact />
              </span>
            </TitledTooltip>
          )}
          {add && <PanelAddButton label={add.label} onClick={add.run} />}
        </>
      }
    >
      <div className={styles.tags}>
        {children}
        {tags.length === 0 && emptyText && <p className={styles.none}>{emptyText}</p>}
        <TagChipGrid items={shown} tileWidth={54} showCounts useTagColors onPress={onPress} onEdit={onEdit} />
        {tags.length > most && (
          <button type="button" className={styles.all} onClick={() => setShowsAll(!showsAll)}>
            {showsAll ? '收起标签' : '显示全部标签'}
          </button>
        )}
      </div>
    </PanelSection>
  );
}
