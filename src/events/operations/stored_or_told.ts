import type { Services } from '../../app_state/services.ts';
import { SqlError } from '../../platform/sqlite.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { MissingCalendarError } from '../store/missing_calendar_error.ts';

/** For changes without a form that would stay open. Null when nothing could be stored, which the user has been told. */
export async function storedOrTold<T>(services: Services, change: () => Promise<T>): Promise<T | null> {
  try {
    return await change();
  } catch (error) {
    if (error instanceof MissingCalendarError) services.get(toastCenterKey).showErrorToast(error.message);
    // Else the store has told the user why it could not write.
    else if (!(error instanceof SqlError)) throw error;
    return null;
  }
}
