import type { ReactNode } from 'react';
import type { Presenter } from '../../ui_common/dialogs/presenter.ts';
import type { WidgetBoardItem } from './board_item.ts';
import type { CardBoard } from './card_board.ts';
import { ComponentLibrary } from './component_library.tsx';

interface AddCardSheetOptions<Kind extends string> {
  readonly board: CardBoard<Kind>;
  /** Draws a card as it would lie on the board, and as large. It is scaled down to fit, and nothing on it answers. */
  readonly preview: (card: WidgetBoardItem<Kind>) => ReactNode;
  /** Whether phones show a sheet in place of the dialog. */
  readonly isSheetOnPhones?: boolean;
}

const title = '组件库';

/**
 * Opens the library of all cards that the board can have. A chosen card is added at once. The result is the card to
 * point out.
 */
export async function showAddCardSheet<Kind extends string>(
  presenter: Presenter,
  { board, preview, isSheetOnPhones = false }: AddCardSheetOptions<Kind>,
): Promise<WidgetBoardItem<Kind> | null> {
  let added: WidgetBoardItem<Kind> | null = null;
  const add = (card: WidgetBoardItem<Kind>) => {
    if (board.add(card)) added = card;
  };
  const draw = (close: (card: WidgetBoardItem<Kind> | null) => void) => (
    <ComponentLibrary {...{ title, board, preview, isSheetOnPhones }} onAdd={add} onClose={close} />
  );
  const found = isSheetOnPhones
    ? await presenter.showAdaptiveFormSheet(title, draw, { maxWidth: 780, isTitleHidden: true })
    : await presenter.showSharedDialog(title, draw, { width: 780, header: () => null });
  return found ?? added;
}
