import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { parseInteger, textForm } from '../../base/text/stored_values.ts';
import type { IntentRecord } from '../conversation/action_request.ts';

/** Reads what the service has found in an input: a list of requests, or a single one. */
export function readIntents(answer: unknown): readonly IntentRecord[] {
  const found = Array.isArray(answer) ? answer : [answer];
  return found.flatMap(fields => (isJsonObject(fields) && textOf(fields.action) ? readIntent(fields) : []));
}

function readIntent(fields: JsonObject): IntentRecord {
  const { context_time: minutes, next_actions: nextActions } = fields;
  return {
    action: textOf(fields.action),
    needData: fields.need_data === true,
    originText: textOf(fields.origin_text),
    startDate: textOf(fields.start_date),
    endDate: textOf(fields.end_date),
    contextMinutes: parseInteger(typeof minutes === 'number' ? Math.trunc(minutes) : minutes) ?? 0,
    nextActions: Array.isArray(nextActions) ? nextActions.map(textOf).filter(Boolean) : [],
    fields,
  };
}

function textOf(value: unknown): string {
  return (textForm(value) ?? '').trim();
}
