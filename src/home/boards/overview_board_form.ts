import { isJsonObject } from '../../base/text/json_object.ts';
import { readPreference } from '../../platform/read_preference.ts';
import type { BoardForm } from './board_form.ts';
import { type StoredCard, WidgetBoardItem } from './board_item.ts';
import { findKind } from './card_kind.ts';
import type { OptionsByCard } from './card_options.ts';
import { cardSizes } from './card_size.ts';
import { type OverviewCardKind, overviewCardKinds } from './overview_card_kinds.ts';
import { normaliseCards, readCardOptions, readVersionedText, storedCards } from './stored_cards.ts';

const layoutKey = 'overview_widget_layout_v1';
const optionsKey = 'overview_widget_options_v1';

const defaultCards: readonly WidgetBoardItem<OverviewCardKind>[] = [
  new WidgetBoardItem('calendar', 'large'),
  new WidgetBoardItem('agenda', 'large'),
  new WidgetBoardItem('todo', 'medium'),
  new WidgetBoardItem('weather', 'medium'),
  new WidgetBoardItem('dates', 'medium'),
  new WidgetBoardItem('notes', 'medium'),
];

export const overviewBoardForm: BoardForm<OverviewCardKind> = {
  surface: 'my_overview',
  kinds: overviewCardKinds,
  defaultCards,
  contents: { [layoutKey]: '我的主页', [optionsKey]: '我的主页' },

  read(preferences) {
    const options = readPreference(preferences, optionsKey, readOptions) ?? {};
    const cards = readPreference(preferences, layoutKey, readLayout);
    if (!cards) return { cards: defaultCards, options, calendarLast: false, isOutdated: false };
    const content = { ...normaliseCards(cards, options, fitSize), calendarLast: false };
    return { ...content, isOutdated: preferences.getString(layoutKey) !== layoutText(content.cards) };
  },

  write: ({ cards, options }) => ({
    [optionsKey]: JSON.stringify({ version: 2, items: options }),
    [layoutKey]: layoutText(cards),
  }),
};

function layoutText(cards: readonly StoredCard[]): string {
  return JSON.stringify({ version: 2, items: storedCards(cards) });
}

function readLayout(text: string): readonly StoredCard[] | null {
  const items = text.length <= 16_384 && readVersionedText(text)?.items;
  if (!Array.isArray(items)) return null;
  return items.flatMap((item: unknown) =>
    isJsonObject(item) && typeof item.kind === 'string' && typeof item.size === 'string'
      ? [new WidgetBoardItem(item.kind, item.size)]
      : [],
  );
}

function readOptions(text: string): OptionsByCard | null {
  const json = text.length <= 65_536 ? readVersionedText(text) : null;
  if (!json || !isJsonObject(json.items)) return null;
  const options = readCardOptions(json.items);
  if (json.version === 2) return options;
  // These sizes are newer than the settings. They begin with those of the nearest size.
  const analogClock = options['analogClock.medium'];
  const almanac = options['almanac.medium'] ?? options['almanac.small'];
  return {
    ...options,
    ...(analogClock && { 'analogClock.small': options['analogClock.small'] ?? analogClock }),
    ...(almanac && { 'almanac.large': options['almanac.large'] ?? almanac }),
  };
}

/** The size of a card now. An earlier version may have had other sizes for its kind. */
function fitSize({ kind, size }: StoredCard): string {
  const info = findKind(overviewCardKinds, kind);
  const known = cardSizes.find(name => name === size);
  if (!info || !known || info.sizes.includes(known)) return size;
  return info.sizes.includes('medium') ? 'medium' : info.defaultSize;
}
