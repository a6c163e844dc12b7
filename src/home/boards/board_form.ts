import type { PreferenceChanges, Preferences } from '../../platform/preferences.ts';
import type { CardOptions } from '../../tools/clocks/clock_options.ts';
import type { StoredCard, WidgetBoardItem } from './board_item.ts';
import type { CardSurface } from './card_events.ts';
import type { CardKindTable } from './card_kind.ts';

export interface BoardContent {
  /** All cards, also those that nobody sees because this version cannot draw them. */
  readonly cards: readonly StoredCard[];
  /** The settings of cards by their ids. They outlive a card, so that it comes back as it was. */
  readonly options: Readonly<Record<string, CardOptions>>;
  /** Whether the month stands below its cards. */
  readonly calendarLast: boolean;
}

/** How one of the two boards differs from the other. */
export interface BoardForm<Kind extends string> {
  readonly surface: CardSurface;
  readonly kinds: CardKindTable<Kind>;
  /** The cards of a new user. */
  readonly defaultCards: readonly WidgetBoardItem[];
  /** What the user calls the stored data, by preference. */
  readonly contents: Readonly<Record<string, string>>;
  read(preferences: Preferences): BoardContent & {
    /** Whether the stored board has an older form, or was mended, and is to be replaced. */
    readonly isOutdated: boolean;
  };
  write(content: BoardContent): PreferenceChanges;
}
