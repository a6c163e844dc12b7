import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { parseInteger } from '../../base/text/stored_values.ts';
import { syncErrorMessage } from '../result_codes.ts';

/** What came of a request. The code is the service's, an HTTP status, or -1 for what failed on this side. */
export interface ApiResult<T = unknown> {
  readonly ok: boolean;
  readonly code: number;
  /** What the user reads of it. */
  readonly message: string | null;
  readonly data: T | null;
}

export function succeeded<T>(data: T): ApiResult<T> {
  return { ok: true, code: 0, message: null, data };
}

/** A failure without an answer of the service, whatever that may have done. */
export function failed(message: string): ApiResult<never> {
  return { ok: false, code: -1, message, data: null };
}

/** The failure of one request as that of what it was part of. */
export function failedLike({ code, message }: ApiResult): ApiResult<never> {
  return { ok: false, code, message, data: null };
}

/** Whether the service says that nobody is signed in with this token. */
export function isAuthFailureCode(code: number): boolean {
  return code === -11 || code === -13 || code === 401;
}

/** Reads an answer of the service. */
export function parseApiResult(status: number, text: string): ApiResult<JsonObject> {
  const data = readObject(text);
  if (!data) {
    // A page of a proxy, or half an answer. Its status says more than any error of reading it.
    const code = status === 401 ? 401 : -1;
    return { ok: false, code, message: syncErrorMessage(status === 200 ? -10 : status), data: null };
  }
  const code =
    status === 401 ? 401 : (parseInteger(data.errcode ?? data.error) ?? (status === 200 ? 0 : status));
  const message = data.errmsg ?? data.message ?? null;
  return { ok: code === 0, code, message: message === null ? null : String(message), data };
}

function readObject(text: string): JsonObject | null {
  try {
    const json: unknown = JSON.parse(text);
    return isJsonObject(json) ? json : null;
  } catch {
    return null;
  }
}
