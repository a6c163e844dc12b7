import type { JsonObject } from '../../base/text/json_object.ts';

/** A change that the service proposes, to be made when the user wants it. */
export interface Suggestion {
  readonly id: string;
  readonly action: 'update' | 'delete';
  /** What to change, in words. */
  readonly text: string;
  readonly eventIds: readonly string[];
  /** What becomes of them, where the app has worked it out. */
  readonly fields?: JsonObject;
}
