import type { MenuSection } from '../../ui_common/menus/menu_section.ts';
import type { WidgetBoardItem } from './board_item.ts';
import { type CardSize, cardSpans } from './card_size.ts';

/** The part of a card's menu that lets the user choose its size. Nothing where there is no choice. */
export function buildSizeSection(
  item: WidgetBoardItem,
  sizes: readonly CardSize[],
  isEnabled: (size: CardSize) => boolean = () => true,
): readonly MenuSection<CardSize>[] {
  if (sizes.length < 2) return [];
  const entries = sizes.map(size => ({
    value: size,
    label: cardSpans[size].label,
    selected: size === item.size,
    enabled: isEnabled(size),
  }));
  return [{ title: '组件尺寸', entries }];
}
