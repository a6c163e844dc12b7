import { useContext, useImperativeHandle, useMemo, useRef } from 'react';
import type { DayCardsProps } from '../../calendar_ui/almanac_tab/cards_of_day.tsx';
import type { Point } from '../../ui_common/menus/menu_place.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { type MonthCardItem, monthCardLayoutKey } from '../boards/card_board.ts';
import { monthGridMetrics } from '../boards/grid/layout_card_grid.ts';
import {
  type CardGridHandle,
  type CardLook,
  ReorderableCardGrid,
} from '../boards/grid/reorderable_card_grid.tsx';
import { monthCardKinds } from '../boards/month_card_kinds.ts';
import { MonthCardView } from './month_card_view.tsx';
import { MonthCardsContext } from './month_cards_context.tsx';
import { MonthCardsFooter } from './month_cards_footer.tsx';

/** Fetched when it is first needed: cards can be shown without what changes them. */
const fetchMenu = () => import('./month_card_menu.tsx');

/** The cards beside the month, as the user has laid them out. */
export function MonthCardsPanel({ date, onDateChange, ref }: DayCardsProps) {
  const services = useContext(ServicesContext);
  const board = services.get(monthCardLayoutKey);
  const items = useNotifier(board, () => board.items);
  const isEditing = useNotifier(board, () => board.isEditing);
  const grid = useRef<CardGridHandle>(null);

  const { addCard, showMenu } = useMemo(() => {
    const pointTo = (card: MonthCardItem | null) => card && grid.current?.scrollToCard(card.id);
    return {
      addCard: async () => pointTo(await (await fetchMenu()).addMonthCard(services)),
      showMenu: async (card: MonthCardItem, point: Point) =>
        pointTo(await (await fetchMenu()).showMonthCardMenu(services, card, point)),
    };
  }, [services]);
  useImperativeHandle(ref, () => ({ addCard }), [addCard]);
  const around = useMemo(
    () => ({ date, chooseDate: onDateChange, showMenu }),
    [date, onDateChange, showMenu],
  );

  return (
    <MonthCardsContext value={around}>
      {items.length > 0 && (
        <ReorderableCardGrid
          ref={grid}
          items={items}
          metrics={monthGridMetrics}
          isEditing={isEditing}
          isEnabled
          renderCard={drawCard}
          labelOf={({ kind }) => monthCardKinds[kind].title}
          onReorder={ids => board.reorder(ids)}
          onDragStart={() => board.setEditing(true)}
          onMenu={showMenu}
          onVisible={cards => {
            for (const card of cards) board.report('visible', card);
          }}
        />
      )}
      <MonthCardsFooter onAdd={addCard} />
    </MonthCardsContext>
  );
}

const drawCard = (card: MonthCardItem, { isCopy, isEditing }: CardLook) => (
  <MonthCardView {...{ card, isEditing }} isPicture={isCopy} />
);
