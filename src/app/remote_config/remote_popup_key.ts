import { ServiceKey } from '../../app_state/services.ts';
import type { RemoteAdSlot } from './remote_ad_slot.ts';

/** Fetches what draws it, and gives what shows it at once. */
export const remotePopupKey = new ServiceKey<() => Promise<(slot: RemoteAdSlot) => unknown>>('remotePopup');
