import { ServiceKey } from '../../app_state/services.ts';
import type { ValueNotifier } from '../../base/change/change_notifier.ts';

/**
 * The calendars that the user has singled out: every view of the calendar page shows these alone, also those that are
 * switched off. Empty: what is switched on. It is forgotten when the app ends.
 */
export const categoryFilterKey = new ServiceKey<ValueNotifier<ReadonlySet<string>>>('categoryFilter');
