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
  /** Items that were shown or changed lately, newest first. */
  readonly recentEntityMaps: readonly JsonObject[];
  /** Name, birthday and age of the user, for requests that need them; else empty. */
  readonly userProfile: string;
  /** Notes and records that the service knows of by now. The user may lock them later. */
  readonly sentSubjects: readonly Subject[];
  /** Notes that a handler sends these items by itself, and gives them back. */
  sending<Item extends { readonly id?: unknown }>(type: string, items: readonly Item[]): readonly Item[];
  /** The lists of items in the last answer that had any. */
  readonly shownLists: readonly (readonly AgendaItem[])[];
  /** The newest answer that one can work on, as in 把它整理成待办. Null when there is none. */
  readonly latestAnswer: string | null;
}
