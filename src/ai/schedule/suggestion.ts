import type { JsonObject } from '../../base/text/json_object.ts';

/** A change that an answer proposes. It is made when the user wants it. */
export interface Suggestion {
  readonly id: string;
  readonly action: 'update' | 'delete';
  /** What to change, in words. */
  readonly text: string;
  readonly eventIds: readonly string[];
  /** The new values, where the app has worked them out. */
  readonly fields?: JsonObject;
}
