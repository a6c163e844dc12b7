import { isJsonObject } from '../../base/text/json_object.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { isSameContent } from './event_fingerprint.ts';
import { TransferError } from './transfer_error.ts';
import type { TransferState } from './transfer_side.ts';

export function changedDay(): TransferError {
  return new TransferError('目标实例在重试前已变化，原系列未删除，请检查目标副本');
}

interface DayOfCopy {
  /** The day of the series ("2026-03-05"). */
  readonly date: string;
  readonly version: string;
  /** Null: the series is not to take place then. */
  readonly wanted: CalendarEvent | null;
  readonly found: CalendarEvent;
}

/**
 * Whether a day of the copy is as it should be already: an earlier try may have written it and heard no answer. Fails
 * when it is neither that nor what the try has seen, for then somebody else has changed it.
 */
export async function guardInstanceVersion(state: TransferState, day: DayOfCopy): Promise<boolean> {
  const { date, version, wanted, found } = day;
  if (version === '') throw new TransferError('无法确认目标实例版本，原系列已保留');
  const { instanceVersions } = state.values;
  const versions = isJsonObject(instanceVersions) ? instanceVersions : {};
  if (versions[date] === undefined) {
    await state.keep({ instanceVersions: { ...versions, [date]: version } });
    return false;
  }
  if (versions[date] === version) return false;
  if (wanted && isSameContent(wanted, found)) return true;
  throw changedDay();
}
