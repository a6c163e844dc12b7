import type { DateTime } from '../../base/time/date_time.ts';
import type { CardOptions } from '../../tools/clocks/clock_options.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import type { CardSize } from '../boards/card_size.ts';
import type { SummaryRow } from '../rows/summary_row.ts';

/** Where presses on a card lead, as its board says. */
export interface CardActions {
  openRow(row: SummaryRow, anchor: Anchor): void;
  /** Lets the card show another day. */
  setDate(date: DateTime): void;
  /** Opens a day in the calendar. Missing where the calendar stands beside the card. */
  openDate?(date: DateTime): void;
  /** Opens what the whole card stands for. */
  open(): void;
  /** Opens a quick entry by its id, with `openQuickEntry`. */
  openTool(id: string): void;
  /** Creates a note. Only on the board that has a card for notes. */
  createNote?(): void;
}

/** What a card of either board is given. */
export interface CardProps {
  readonly size: CardSize;
  readonly now: DateTime;
  /** The card's own day: the one that the user chose there, else that of its board. */
  readonly date: DateTime;
  readonly options: CardOptions;
  /** Null when nothing on the card answers or ticks: in previews, and while cards are dragged or arranged. */
  readonly actions: CardActions | null;
  /** Width of the buttons that the board lays over the upper right corner of the card. */
  readonly cornerInset: number;
}
