import type { JsonObject } from '../../base/text/json_object.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import type { Subject } from './private_items.ts';

export interface RecentTurn {
  readonly role: 'user' | 'assistant';
  readonly content: string;
}

/**
 * What goes along with a request, so that the service understands what it refers to. Each list is gathered when it is
 * first asked for, and none holds anything private.
 */
export interface ActionContext {
  /** The events and todos that the request may be about. */
  readonly candidates: readonly AgendaItem[];
  readonly candidateMaps: readonly JsonObject[];
  readonly todoMaps: readonly JsonObject[];
  readonly noteMaps: readonly JsonObject[];
  readonly recordMaps: readonly JsonObject[];
  readonly recentTurns: readonly RecentTurn[];
  /** What was shown or changed lately, newest first. */
  readonly recentEntityMaps: readonly JsonObject[];
  /** Who asks, where that matters. */
  readonly userProfile: string;
  /** Of what goes along, all that can be locked later. */
  readonly sentSubjects: readonly Subject[];
  /** For items that a handler sends by itself. */
  sending<Item extends { readonly id?: unknown }>(type: string, items: readonly Item[]): readonly Item[];
  /** The lists of the last answer that had any. */
  readonly shownLists: readonly (readonly AgendaItem[])[];
  /** The newest answer that one can work on: 把它整理成待办. Null when there is none. */
  readonly latestAnswer: string | null;
}
