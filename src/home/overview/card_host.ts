import type { PageOpener } from '../../app_state/page_opener.ts';
import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { CardOptions } from '../../tools/clocks/clock_options.ts';
import type { Anchor, Point } from '../../ui_common/menus/menu_place.ts';
import type { OverviewCard } from '../boards/card_board.ts';
import type { SummaryRow } from '../rows/summary_row.ts';

export interface ShownOnCard {
  readonly services: Services;
  readonly pages: PageOpener;
  readonly date: DateTime;
  readonly options: CardOptions;
}

/** What a card asks of the page that it lies on. */
export interface CardHost {
  open(card: OverviewCard, openPage: (shown: ShownOnCard) => void): void;
  openRow(card: OverviewCard, row: SummaryRow, anchor: Anchor): void;
  openDate(card: OverviewCard, date: DateTime): void;
  setDate(card: OverviewCard, date: DateTime): void;
  /** Opens a quick entry by its id, with `openQuickEntry`. */
  openTool(card: OverviewCard, id: string): void;
  createNote(): void;
  showMenu(card: OverviewCard, point: Point): void;
  configure(card: OverviewCard): void;
  remove(card: OverviewCard): void;
}
