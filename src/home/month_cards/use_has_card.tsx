import { useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { monthCardLayoutKey } from '../boards/card_board.ts';
import type { MonthCardKind } from '../boards/month_card_kinds.ts';

/** Whether there is such a card on the board. The others need not say the same again. */
export function useHasCard(kind: MonthCardKind): boolean {
  const board = useService(monthCardLayoutKey);
  return useNotifier(board, () => board.items.some(card => card.kind === kind));
}
