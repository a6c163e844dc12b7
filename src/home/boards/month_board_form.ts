import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { readPreference } from '../../platform/read_preference.ts';
import type { BoardContent, BoardForm } from './board_form.ts';
import { type StoredCard, WidgetBoardItem } from './board_item.ts';
import { findKind } from './card_kind.ts';
import { type MonthCardKind, monthCardKinds } from './month_card_kinds.ts';
import { normaliseCards, readCardOptions, readVersionedText, storedCards } from './stored_cards.ts';

const layoutKey = 'almanacWidgetLayout.v1';
/** The cards from before they could be laid out. This preference is only read. */
const olderKey = 'almanac_card_configs';

/** The cards of the older form, each with the name that it had there. */
const olderCards: readonly (readonly [type: string, card: WidgetBoardItem<MonthCardKind>])[] = [
  ['date', new WidgetBoardItem('date', 'medium')],
  ['schedule', new WidgetBoardItem('agenda', 'medium')],
  ['almanac', new WidgetBoardItem('almanac', 'medium')],
  ['upcomingEvents', new WidgetBoardItem('upcoming', 'medium')],
  ['weather', new WidgetBoardItem('weather', 'medium')],
  ['tools', new WidgetBoardItem('tools', 'medium')],
];

const defaultCards = olderCards.map(([, card]) => card);

export const monthBoardForm: BoardForm<MonthCardKind> = {
  surface: 'month_cards',
  kinds: monthCardKinds,
  defaultCards,
  contents: { [layoutKey]: '月历的组件', [olderKey]: '月历的组件' },

  read(preferences) {
    const content = readPreference(preferences, layoutKey, readLayout);
    if (content) return { ...content, isOutdated: false };
    const cards = readPreference(preferences, olderKey, readOlderCards) ?? defaultCards;
    const isOutdated = preferences.has(olderKey) && !preferences.has(layoutKey);
    return { cards, options: {}, calendarLast: false, isOutdated };
  },

  write: ({ cards, options, calendarLast }) => ({
    [layoutKey]: JSON.stringify({
      version: 2,
      calendarLast,
      ...(Object.keys(options).length > 0 && { options }),
      items: storedCards(cards),
    }),
  }),
};

function readLayout(text: string): BoardContent | null {
  const json = readVersionedText(text);
  if (!json || !Array.isArray(json.items)) return null;
  const isFirstVersion = json.version === 1;
  const stored = json.items.flatMap((item: unknown) =>
    isJsonObject(item) ? (readCard(item, isFirstVersion) ?? []) : [],
  );
  const { cards, options } = normaliseCards(stored, readCardOptions(json.options), fitSize);
  return {
    cards: isFirstVersion ? withAgendaLast(cards, json.agenda !== false) : cards,
    options,
    calendarLast: json.calendarLast === true,
  };
}

function readCard({ kind, size, hidden }: JsonObject, isFirstVersion: boolean): StoredCard | null {
  if (typeof kind !== 'string' || (isFirstVersion && hidden === true)) return null;
  const read = isFirstVersion ? (findSize(size) ?? findKind(monthCardKinds, kind)?.defaultSize) : size;
  return typeof read === 'string' ? new WidgetBoardItem(kind, read) : null;
}

/** One of the sizes that cards beside the month have ever had. */
function findSize(size: unknown) {
  return (['small', 'medium', 'large'] as const).find(name => name === size);
}

/** Puts 当日日程 last. The first version kept it apart from the other cards. */
function withAgendaLast(cards: readonly StoredCard[], isShown: boolean): readonly StoredCard[] {
  const others = cards.filter(({ kind }) => kind !== 'agenda');
  return isShown ? [...others, new WidgetBoardItem('agenda', 'medium')] : others;
}

function fitSize({ kind, size }: StoredCard): string {
  const info = findKind(monthCardKinds, kind);
  const known = findSize(size);
  return !info || !known || info.sizes.includes(known) ? size : info.defaultSize;
}

function readOlderCards(text: string): readonly WidgetBoardItem[] | null {
  const json: unknown = JSON.parse(text);
  if (!Array.isArray(json)) return null;
  const stored = new Map(json.flatMap((item: unknown) => (isJsonObject(item) ? [[item.type, item]] : [])));
  return olderCards
    .map(([type, card], place) => {
      const { order, enabled } = stored.get(type) ?? { order: place };
      return { card, isShown: enabled !== false, order: Number.isInteger(order) ? Number(order) : 0 };
    })
    .filter(({ isShown }) => isShown)
    .toSorted((a, b) => a.order - b.order)
    .map(({ card }) => card);
}
