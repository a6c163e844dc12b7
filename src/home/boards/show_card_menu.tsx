import ArrowDownwardRounded from '@mui/icons-material/ArrowDownwardRounded';
import ArrowUpwardRounded from '@mui/icons-material/ArrowUpwardRounded';
import RemoveCircleOutlineRounded from '@mui/icons-material/RemoveCircleOutlineRounded';
import SettingsOutlined from '@mui/icons-material/SettingsOutlined';
import VerticalAlignTopRounded from '@mui/icons-material/VerticalAlignTopRounded';
import type { Presenter } from '../../ui_common/dialogs/presenter.ts';
import type { Point } from '../../ui_common/menus/menu_place.ts';
import type { OverviewBoard, OverviewCard } from './card_board.ts';
import { buildSizeSection } from './card_menu.ts';
import type { CardSize } from './card_size.ts';
import { showCardSettings } from './show_card_settings.tsx';

type CardChoice = CardSize | 'configure' | 'before' | 'after' | 'first' | 'remove';

/**
 * Opens the menu of a card of 我的主页. The result is the card to point out: it was moved, or has the size that was asked
 * for.
 */
export async function showCardMenu(
  presenter: Presenter,
  board: OverviewBoard,
  card: OverviewCard,
  point: Point,
  remove: () => void,
): Promise<OverviewCard | null> {
  const { isConfigurable, sizes } = board.kinds[card.kind];
  const choice = await presenter.showSectionedMenu<CardChoice>(
    [
      ...(isConfigurable
        ? [{ entries: [{ value: 'configure' as const, label: '卡片设置', icon: SettingsOutlined }] }]
        : []),
      ...buildSizeSection(card, sizes),
      {
        title: '排序',
        entries: [
          { value: 'before', label: '向前移动', icon: ArrowUpwardRounded },
          { value: 'after', label: '向后移动', icon: ArrowDownwardRounded },
          { value: 'first', label: '移到最前', icon: VerticalAlignTopRounded },
        ],
      },
      { entries: [{ value: 'remove', label: '移除组件', icon: RemoveCircleOutlineRounded }] },
    ],
    point,
  );
  // The card may have gone while the menu was open.
  const index = board.items.findIndex(({ id }) => id === card.id);
  if (!choice || index < 0) return null;
  switch (choice) {
    case 'configure':
      void showCardSettings(presenter, board, card);
      return null;
    case 'remove':
      remove();
      return null;
    case 'first':
    case 'before':
    case 'after':
      board.move(card, choice === 'first' ? 0 : index + (choice === 'before' ? -1 : 1));
      return card;
    default:
      return board.resize(card, choice);
  }
}
