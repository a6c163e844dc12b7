import { ServiceKey } from '../../app_state/services.ts';
import type { Listenable } from '../../base/change/change_notifier.ts';

/** What the page of the month knows of the cards beside it. */
interface ArrangedCards extends Listenable {
  /** Whether the user adds, moves and removes cards. */
  readonly isEditing: boolean;
  setEditing(isEditing: boolean): void;
}

/** The cards beside the month, provided by the folder that keeps them. */
export const arrangedCardsKey = new ServiceKey<ArrangedCards>('arrangedCards');
