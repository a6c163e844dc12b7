import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { textForm } from '../../base/text/stored_values.ts';
import { buildKeywordSet, relevanceTest } from './keyword_set.ts';

export interface ListRequest {
  readonly action: string;
  readonly question: string;
  /** Items that were shown or changed lately, newest first. */
  readonly recentEntityMaps: readonly JsonObject[];
}

type Domain = 'todo' | 'note' | 'record';

/** Gives numbers by which items are ordered, the smaller first; where they are equal, the next number decides. */
type RankItem<Item> = (item: Item, relevance: (fields: readonly string[]) => number) => readonly number[];

interface Limits {
  readonly [action: string]: readonly [number, number];
  readonly others: readonly [number, number];
}

/** How many items go along at most, by action: first when the request has keywords, then when it has none. */
const limits: Readonly<Record<Domain, Limits>> = {
  todo: { suggest_todo: [50, 80], query_todo: [70, 100], others: [90, 120] },
  record: { query_record: [90, 140], create_record: [90, 140], others: [110, 160] },
  note: { query_note: [60, 100], process_text: [60, 100], extract_todos: [60, 100], others: [80, 120] },
};

/** Chooses the items that fit the request best. Those that were shown or changed lately come first, in that order. */
export function chooseItemsToSend<Item extends { readonly id: string }>(
  { action, question, recentEntityMaps }: ListRequest,
  domain: Domain,
  items: readonly Item[],
  rankItem: RankItem<Item>,
): readonly Item[] {
  const keywords = buildKeywordSet(question);
  const relevance = relevanceTest(keywords);
  const recent = new Map(recentIdsOfType(recentEntityMaps, domain).map((id, index) => [id, index]));
  const [named, all] = new Map(Object.entries(limits[domain])).get(action) ?? limits[domain].others;
  const most = keywords.length > 0 ? named : all;
  const chosen: { readonly item: Item; readonly ranks: readonly number[] }[] = [];
  for (const item of items) {
    const ranks = [recent.get(item.id) ?? recent.size, ...rankItem(item, relevance)];
    // Of thousands of items only a few go along: sorting all would keep the window waiting.
    const last = chosen[most - 1];
    if (last && compareRanks(ranks, last.ranks) >= 0) continue;
    const place = chosen.findLastIndex(other => compareRanks(other.ranks, ranks) <= 0) + 1;
    chosen.splice(place, 0, { item, ranks });
    chosen.length = Math.min(chosen.length, most);
  }
  return chosen.map(({ item }) => item);
}

function compareRanks(a: readonly number[], b: readonly number[]): number {
  const index = a.findIndex((rank, place) => rank !== b[place]);
  return index < 0 ? 0 : (a[index] ?? 0) - (b[index] ?? 0);
}

function recentIdsOfType(entities: readonly JsonObject[], domain: Domain): readonly string[] {
  const ids = entities.flatMap(({ entity_type: type, id, payload, related_ids: relatedIds }) => {
    if (type === domain) return [id];
    if (type !== 'query_result' || !isJsonObject(payload) || payload.target_entity_type !== domain) return [];
    const related = payload.related_ids ?? relatedIds;
    return Array.isArray(related) ? related : [];
  });
  return [...new Set(ids.flatMap(id => textForm(id) || []))];
}
