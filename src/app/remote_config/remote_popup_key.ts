import { ServiceKey } from '../../app_state/services.ts';
import type { RemoteAdSlot } from './remote_ad_slot.ts';

/** Fetches the code of the popup. The result shows a notice at once. */
export const remotePopupKey = new ServiceKey<() => Promise<(slot: RemoteAdSlot) => unknown>>('remotePopup');
