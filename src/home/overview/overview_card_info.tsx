import type { ComponentType } from 'react';
import type { DateTime } from '../../base/time/date_time.ts';
import type { CardOptions } from '../../tools/clocks/clock_options.ts';
import type { OverviewCard } from '../boards/card_board.ts';
import type { CardSize } from '../boards/card_size.ts';
import type { CardHost, ShownOnCard } from './card_host.ts';

/** What a card of 我的主页 shows, and where it leads. */
export interface OverviewCardInfo {
  /** Draws the card. `framed` makes it of a component that needs nothing of its frame. */
  readonly Card: ComponentType<CardOnBoardProps>;
  /** Whether a heading names the card. Those without can be told by what they show. */
  readonly hasHeading: boolean;
  /** The page that has more of what the card shows; null where there is none. */
  readonly page: CardPage | null;
  /** A button that comes before all others. */
  readonly FirstButton?: ComponentType<CardButtonProps>;
}

interface CardPage {
  open(shown: ShownOnCard): void;
  /** The button that opens the page. If missing, an arrow. */
  readonly Button?: ComponentType<OpenButtonProps>;
  /** Whether there is a button for the page. If missing, there always is. */
  hasButton?(size: CardSize, isTouch: boolean): boolean;
}

export interface OverviewCardViewProps {
  readonly card: OverviewCard;
  readonly options?: CardOptions;
  /** The day that the user has chosen on the card. Without it the card shows the present day. */
  readonly chosenDate?: DateTime | null;
  readonly isEditing?: boolean;
  readonly isHighlighted?: boolean;
  /** Null for a preview, and for the copy that follows the pointer. */
  readonly host: CardHost | null;
}

export interface CardOnBoardProps extends OverviewCardViewProps {
  readonly info: OverviewCardInfo;
}

export interface CardButtonProps {
  readonly host: CardHost;
}

export interface OpenButtonProps {
  readonly card: OverviewCard;
  readonly onClick: () => void;
}
