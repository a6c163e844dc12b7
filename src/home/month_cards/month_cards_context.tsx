import { createContext } from 'react';
import type { DateTime } from '../../base/time/date_time.ts';
import type { Point } from '../../ui_common/menus/menu_place.ts';
import type { MonthCardItem } from '../boards/card_board.ts';

/** What the cards need of the panel around them. */
interface MonthCardsSurroundings {
  /** The chosen day of the month. */
  readonly date: DateTime;
  readonly chooseDate: (date: DateTime) => void;
  readonly showMenu: (card: MonthCardItem, point: Point) => void;
}

/** The panel around the cards. Null for a preview, which stands alone. */
export const MonthCardsContext = createContext<MonthCardsSurroundings | null>(null);
