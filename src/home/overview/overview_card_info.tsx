import type { ComponentType } from 'react';
import type { DateTime } from '../../base/time/date_time.ts';
import type { CardOptions } from '../../tools/clocks/clock_options.ts';
import type { OverviewCard } from '../boards/card_board.ts';
import type { CardSize } from '../boards/card_size.ts';
import type { CardHost, ShownOnCard } from './card_host.ts';

/** What a card of 我的主页 shows, and where it leads. */
export interface OverviewCardInfo {
  /** `framed` for what needs nothing of its frame. */
  readonly Card: ComponentType<CardOnBoardProps>;
  /** Whether a heading names what it lists. The others can be told by what they show. */
  readonly hasHeading: boolean;
  /** Where there is more of what it shows. Null: nowhere. */
  readonly page: CardPage | null;
  /** Before all other buttons. */
  readonly FirstButton?: ComponentType<CardButtonProps>;
}

interface CardPage {
  open(shown: ShownOnCard): void;
  /** What leads there; an arrow unless told. */
  readonly Button?: ComponentType<OpenButtonProps>;
  /** Always, unless told. */
  hasButton?(size: CardSize, isTouch: boolean): boolean;
}

export interface OverviewCardViewProps {
  readonly card: OverviewCard;
  readonly options?: CardOptions;
  /** Without it the card shows the present day. */
  readonly chosenDate?: DateTime | null;
  readonly isEditing?: boolean;
  readonly isHighlighted?: boolean;
  /** Null: a preview, or the copy that follows the pointer. */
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
