/*
 * Checks what the cloud sends about periods before it is stored. A page passes only when its
 * cursor has not gone back, and readPage does the rest. Each row is then read by itself: the key
 * can be had even from a row whose payload is broken, so a failed record can still be named.
 */
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { parseInteger, textForm } from '../../base/text/stored_values.ts';
import { PullError } from '../../cloud/pull/pull_error.ts';
import { type PulledPage, readPage } from '../../cloud/pull/pull_request.ts';
import type { Sight } from '../../cloud/pull/seen_eras.ts';
import { RefusedChangeError } from '../../storage/refused_change_error.ts';
import { CycleEntityRow } from '../store/cycle_entity_row.ts';

export function readCyclePage(answer: JsonObject, before: Sight): PulledPage {
  const reached = parseInteger(answer.cycle_last_server_time);
  // An equal cursor passes: after 50, an answer of 50 is taken and 49 is refused.
  if (reached === null || reached < before.cursor) throw new PullError('云端同步游标无效', false);
  if (answer.cycle_list === undefined) throw new PullError('服务端尚未支持周期资料，请稍后重试', false);
  return readPage(answer, 'cycle', before);
}

/** The key of the record in a row, also where the rest cannot be read. Else empty. */
export function cycleKeyOf(row: unknown): string {
  return (isJsonObject(row) && textForm(row.user_data)) || '';
}

/** Reads a row. Fails with a text for the user. */
export function readCycleRow(row: unknown): CycleEntityRow {
  const payload: unknown = isJsonObject(row) ? JSON.parse(textForm(row.data) ?? '') : null;
  if (!isJsonObject(row) || !isJsonObject(payload))
    throw new RefusedChangeError('云端周期资料身份或状态无效');
  const [remoteId, revision, deleted] = [row.id, row.update_time, row.is_delete].map(parseInteger);
  // An id of 0 is refused, while revision 0 is valid.
  const isValid = remoteId && remoteId > 0 && typeof revision === 'number' && revision >= 0;
  if (!isValid || (deleted !== 0 && deleted !== 1)) {
    throw new RefusedChangeError('云端周期资料身份或状态无效');
  }
  const read = new CycleEntityRow(payload, { remoteId, dirty: false, deleted: deleted === 1, revision });
  // The key of the built row must equal user_data exactly, or one record's content would be kept
  // under another's key.
  if (read.entityKey !== row.user_data) throw new RefusedChangeError('云端周期资料身份不匹配');
  return read;
}
