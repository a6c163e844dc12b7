import type { CSSProperties } from 'react';
import { longPressMenu } from '../drag/use_fingers.tsx';
import { usePalette } from '../look/app_theme_provider.tsx';
import { type Color, cssColor, cssTint, layOver, withOpacity } from '../look/color.ts';
import { blendUntilContrast } from '../look/contrast.ts';
import type { AppPalette } from '../look/palette.ts';
import type { Anchor } from '../menus/menu_place.ts';
import { HighlightedText } from '../rows/highlighted_text.tsx';
import { useTouchScreen } from '../segments/use_touch_screen.tsx';
import styles from './tag_chip_grid.module.css';
import type { TagPickerItem } from './tag_picker_item.ts';

interface ChipLook {
  /** The searched text, which is marked in the names. */
  readonly highlight?: string | undefined;
  readonly showCounts?: boolean | undefined;
  readonly showZeroCounts?: boolean | undefined;
  readonly useTagColors?: boolean | undefined;
}

interface TagChipGridProps extends ChipLook {
  readonly items: readonly TagPickerItem[];
  readonly onPress: (item: TagPickerItem, chip: Anchor) => void;
  /** Called for a long press, for the second button and for Shift+F10. */
  readonly onEdit?: ((item: TagPickerItem, chip: Anchor) => void) | undefined;
  /** The least width of a chip, in pixels at the usual text size. There are as many columns as that allows. */
  readonly tileWidth: number;
  readonly spacing?: number;
  readonly align?: 'start' | 'center';
}

/** Tags as chips of one width. */
export function TagChipGrid(props: TagChipGridProps) {
  const { items, onPress, onEdit, tileWidth, spacing = 6, align = 'center', ...look } = props;
  const layout = {
    '--tile': `${tileWidth / 16}rem`,
    gap: spacing,
    textAlign: align,
  } as CSSProperties;
  return (
    <div className={styles.box}>
      <div className={styles.grid} style={layout}>
        {items.map(item => (
          <TagChip key={item.key} item={item} onPress={onPress} onEdit={onEdit} {...look} />
        ))}
      </div>
    </div>
  );
}

interface TagChipProps extends ChipLook, Pick<TagChipGridProps, 'onPress' | 'onEdit'> {
  readonly item: TagPickerItem;
}

function TagChip(props: TagChipProps) {
  const { item, onPress, onEdit, highlight = '', showCounts, showZeroCounts, useTagColors } = props;
  const { label, count = 0, selected } = item;
  const palette = usePalette();
  const isTouch = useTouchScreen();
  return (
    <button
      type="button"
      aria-label={`标签 ${label}`}
      aria-pressed={selected}
      aria-description={onEdit && (isTouch ? '长按编辑' : '右键或按 Shift+F10 编辑')}
      data-count={showCounts && (count > 0 || showZeroCounts) ? count : undefined}
      className={styles.chip}
      {...(onEdit && { [longPressMenu]: '' })}
      style={colorsOf(palette, useTagColors ? item.color : null, selected === true)}
      onClick={event => onPress(item, event.currentTarget)}
      onContextMenu={event => {
        event.preventDefault();
        onEdit?.(item, event.currentTarget);
      }}
    >
      <span className={styles.label}>
        <HighlightedText text={label} query={highlight} />
      </span>
    </button>
  );
}

/** The colours of a chip. It is tinted with the colour of the tag; without one only a chosen chip is tinted. */
function colorsOf(
  palette: AppPalette,
  tagColor: Color | null | undefined,
  isSelected: boolean,
): CSSProperties {
  if (tagColor == null && !isSelected) return {};
  const color = tagColor ?? palette.accent;
  const ground = withOpacity(color, isSelected ? 0.2 : 0.08);
  return {
    background: cssTint(ground),
    borderColor: cssColor(withOpacity(color, isSelected ? 0.8 : 0.2)),
    color: cssColor(blendUntilContrast(palette, color, layOver(ground, palette.surface))),
  };
}
