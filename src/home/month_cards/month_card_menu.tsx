import AddRounded from '@mui/icons-material/AddRounded';
import ArrowDownwardRounded from '@mui/icons-material/ArrowDownwardRounded';
import ArrowUpwardRounded from '@mui/icons-material/ArrowUpwardRounded';
import CloseRounded from '@mui/icons-material/CloseRounded';
import RemoveCircleOutlineRounded from '@mui/icons-material/RemoveCircleOutlineRounded';
import SettingsOutlined from '@mui/icons-material/SettingsOutlined';
import type { Services } from '../../app_state/services.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { offerToTakeBack } from '../../ui_common/feedback/change_by_hand.ts';
import { isCompactScreen } from '../../ui_common/look/screen_layout.ts';
import type { Point } from '../../ui_common/menus/menu_place.ts';
import type { MenuSection } from '../../ui_common/menus/menu_section.ts';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { WidgetBoardItem } from '../boards/board_item.ts';
import { type MonthCardItem, type MonthCardLayout, monthCardLayoutKey } from '../boards/card_board.ts';
import { buildSizeSection } from '../boards/card_menu.ts';
import type { CardSize } from '../boards/card_size.ts';
import { showAddCardSheet } from '../boards/show_add_card_sheet.tsx';
import { showCardSettings } from '../boards/show_card_settings.tsx';
import { type CardChange, CardMenuButtons } from './card_menu_buttons.tsx';
import { MonthCardPreview } from './month_card_preview.tsx';

/** Lets the user change a card. The result is the card to point out. */
export async function showMonthCardMenu(
  services: Services,
  card: MonthCardItem,
  point: Point,
): Promise<MonthCardItem | null> {
  const board = services.get(monthCardLayoutKey);
  const presenter = services.get(presenterKey);
  const { title } = board.kinds[card.kind];
  const isSheet = isCompactScreen(window.innerWidth, window.innerHeight);
  const isTaken = (size: CardSize) =>
    size !== card.size && board.contains(new WidgetBoardItem(card.kind, size));
  const change = await (isSheet
    ? presenter.showAdaptiveFormSheet<CardChange>(
        title,
        close => <CardMenuButtons {...{ board, card, isTaken }} onChoose={close} />,
        { titleButton: close => <SheetButtons onChoose={close} /> },
      )
    : presenter.showSectionedMenu(menuOf(board, card, isTaken), point));
  // The card may have gone while the menu was open.
  const place = board.items.findIndex(({ id }) => id === card.id);
  if (change === null || place < 0) return null;
  switch (change) {
    case 'add':
      return addMonthCard(services);
    case 'configure':
      void showCardSettings(presenter, board, card);
      return null;
    case 'hide': {
      const putBack = board.remove(card);
      offerToTakeBack(services, `已移除${title}`, async () => putBack());
      return null;
    }
    case 'before':
    case 'after':
      board.move(card, change === 'before' ? place - 1 : place + 1);
      return card;
    default:
      // Where two cards would change places, the sheet has said so; the menu offers no such size.
      return board.resize(card, change, isSheet);
  }
}

function SheetButtons({ onChoose }: { readonly onChoose: (change: CardChange | null) => void }) {
  return (
    <>
      <CvAppBarActionButton
        icon={<AddRounded />}
        tooltip="添加小组件"
        size={44}
        onClick={() => onChoose('add')}
      />
      <CvAppBarActionButton
        icon={<CloseRounded />}
        tooltip="关闭小组件调整"
        size={44}
        onClick={() => onChoose(null)}
      />
    </>
  );
}

function menuOf(
  board: MonthCardLayout,
  card: MonthCardItem,
  isTaken: (size: CardSize) => boolean,
): readonly MenuSection<CardChange>[] {
  const { isConfigurable, sizes } = board.kinds[card.kind];
  const place = board.items.indexOf(card);
  return [
    {
      entries: [
        ...(isConfigurable
          ? [{ value: 'configure', label: '卡片设置', icon: SettingsOutlined } as const]
          : []),
        { value: 'add', label: '添加小组件', icon: AddRounded },
      ],
    },
    ...buildSizeSection(card, sizes, size => !isTaken(size)),
    {
      entries: [
        { value: 'before', label: '向前移动', icon: ArrowUpwardRounded, enabled: place > 0 },
        {
          value: 'after',
          label: '向后移动',
          icon: ArrowDownwardRounded,
          enabled: place < board.items.length - 1,
        },
        { value: 'hide', label: '移除小组件', icon: RemoveCircleOutlineRounded },
      ],
    },
  ];
}

/** Opens the component library over the cards, which are arranged meanwhile. The result is the card that was added. */
export function addMonthCard(services: Services): Promise<MonthCardItem | null> {
  const board = services.get(monthCardLayoutKey);
  board.setEditing(true);
  return showAddCardSheet(services.get(presenterKey), {
    board,
    preview: card => <MonthCardPreview card={card} />,
    isSheetOnPhones: true,
  });
}
